// Who works at the venue, and what each role may do.
import { records, type Venue } from './store'

export interface Operator {
  ID: number
  Nome: string
  Codigo: number
  Senha: number
  Cargo: number
  Promoter: boolean
  ComissaoPromoter: number
  ComissaoPromoterPorValor: boolean
}

/** The operator that the start names, so that a visitor can enter. */
export const visitor = { Codigo: 10, Senha: 1234 }

const operator = (
  ID: number,
  Nome: string,
  Codigo: number,
  Senha: number,
  Cargo: number,
  commission?: Partial<Operator>,
): Operator => ({
  ID,
  Nome,
  Codigo,
  Senha,
  Cargo,
  Promoter: !!commission,
  ComissaoPromoter: 0,
  ComissaoPromoterPorValor: false,
  ...commission,
})

const manager = 1
const cashier = 2
const waiter = 3
const door = 4
const promoter = 5

export const operators = records('operadores', (one: Operator) => one.ID, {
  by: ['Codigo'],
  first: () => [
    operator(1, 'HELENA GERENTE', visitor.Codigo, visitor.Senha, manager),
    operator(2, 'CAIO CAIXA', 20, 2020, cashier),
    operator(3, 'BIA CAIXA', 21, 2121, cashier),
    operator(4, 'TIAGO GARÇOM', 30, 3030, waiter),
    operator(5, 'LUÍSA GARÇONETE', 31, 3131, waiter),
    operator(6, 'NINA PORTARIA', 40, 4040, door),
    operator(7, 'RAVI PROMOTER', 50, 5050, promoter, { ComissaoPromoter: 10 }),
    operator(8, 'DORA PROMOTER', 51, 5151, promoter, { ComissaoPromoter: 5, ComissaoPromoterPorValor: true }),
  ],
})

/** The operator of a typed code and password. */
export const operatorOf = (venue: Venue, Codigo: number, Senha: number): Operator | undefined =>
  venue.find(operators, { Codigo, Senha })[0]
