// The numbers that this terminal gives to its records. The cash session that is loaded sets them to where it stands.
import { store, storedNumber } from '../../core/storage'

export function proximo(key: 'CupomTerminal' | 'IDUnicoItem' | 'IDUnicoItemCombo' | 'IDUnicoCaixa'): number {
  const next = storedNumber(key) + 1
  store(key, next)
  return next
}
