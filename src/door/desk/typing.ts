// The desk with a keyboard: Enter leads from field to field, looks a guest up on the way, and ends at the card.
import { capitalize } from '../../core/text'
import { Toast } from '../../ui/toast'
import { chamaTecladoCartaoPortariaFinal } from './checks'
import { desk, type Field, field, focusOn, preencheSexo, trocasexo, typed, write } from './fields'
import { cpfDigitadoOK, procuraClientePortaria } from './lookup'
import { bothSexes, ChamaFunctionSelecionaIngresso, ticketField } from './tickets'

const order = ['RG', 'CPF', 'DDD', 'Telefone', 'Nome', 'Dia', 'Mes', 'Ano', 'Sexo', 'Consumacao'] as const
const birth = ['Dia', 'Mes', 'Ano'] as const

const goOnFrom = (name: Field): void => focusOn(order[order.indexOf(name) + 1]!)

/** A year may be typed in full: nobody who comes in was born in 2019. */
const isFull = (name: Field, text = typed(name)): boolean =>
  text.length >= (name === 'Ano' && /^(19|20)/.test(text) ? 4 : 2)

/** A part of the birth date that is full hands the focus on. */
export function avancaDataPortaria(): void {
  for (const name of birth) field(name).oninput = () => isFull(name) && goOnFrom(name)
}

/** What was typed of the birth date of a guest who is known. */
let passed = { name: 'Dia' as Field, text: '' }

/**
 * Whoever looks at the guest and not at the desk types a known one like a new one. His name and his birth date are led past
 * the locked fields: they would end in the minimum consumption.
 */
function passKnownGuest(at: Field, key: string): void {
  const isDigit = /\d/.test(key)
  // Whoever goes back there means the next guest, who would come in under this one's name.
  if (at === 'RG' || at === 'CPF' || at === 'Telefone')
    Toast(`${capitalize(desk.jsonClienteSelecionado?.Nome)} ainda está no cadastro: cancele antes do próximo`)
  if (at === 'Sexo' && !isDigit && !/[fm]/i.test(key)) focusOn('Nome')
  const name = at === 'Sexo' ? 'Dia' : at
  if (!isDigit || !birth.some((part) => part === name)) return
  passed = { name, text: (passed.name === name ? passed.text : '') + key }
  if (isFull(name, passed.text)) {
    passed.text = ''
    goOnFrom(name)
  } else focusOn(name)
}

/** A key in one of the desk's fields. */
export function teclaCampoPortaria(event: KeyboardEvent): void {
  const { key, target, shiftKey, ctrlKey, altKey } = event
  const name = order.find((name) => field(name) === target)
  const ticket = bothSexes.find((sexo) => ticketField(sexo) === target)
  const writes = key.length === 1 && !ctrlKey && !altKey
  const free = !desk.CamposPortariaBlock && !ctrlKey && !altKey
  if (name === 'CPF' && (key === 'Enter' || (key === 'Tab' && !shiftKey))) leaveCPF(key)
  else if (name && key === 'Enter') enter(name)
  else if (name === 'Sexo' && free && key.startsWith('Arrow')) trocasexo()
  else if (name === 'Sexo' && free && /^[fm]$/i.test(key)) preencheSexo(/m/i.test(key))
  else if (ticket && free && key.length === 1) ChamaFunctionSelecionaIngresso(ticket)
  else if (name && name !== 'Consumacao' && writes && desk.CamposPortariaBlock) passKnownGuest(name, key)
  else return
  event.preventDefault()
}

function enter(name: Field): void {
  if (name === 'Consumacao') {
    chamaTecladoCartaoPortariaFinal()
    return
  }
  goOnFrom(name)
  if (name === 'RG' || name === 'DDD' || name === 'Telefone' || name === 'Nome') procuraClientePortaria(name)
}

/** Enter only looks the guest up, and the answer says where typing goes on. */
function leaveCPF(key: string): void {
  if (!desk.CamposPortariaBlock && !cpfDigitadoOK(typed('CPF'))) {
    write({ CPF: '' })
    return
  }
  if (key === 'Tab') goOnFrom('CPF')
  procuraClientePortaria('CPF')
}
