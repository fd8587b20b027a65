// An order of the online menu, as its QR code writes it. It comes from a guest's phone: nothing in it is believed
// before it was checked, but for its prices, which the online menu sets.
//
//     {#*}{venue;table;origin;version}{id;code;quantity;price;note;fraction;[code|value|quantity|factor][…]}{…}{*#}
import { cdbl2, fomataValorNumerico } from '../../core/money'
import { ehNumerico } from '../../core/text'

export interface AdicionalPlavio {
  /** The product's code. */
  Adicional: string
  Valor: number
  Quantidade: number
  Fator: string
}

export interface ItemPlavio {
  /** The product's code. */
  Produto: string
  Quantidade: number
  PrecoVenda: number
  OBS: string
  IDFracao: number
  Adicionais: AdicionalPlavio[]
}

export interface PedidoPlavio {
  IDParceiro: number
  /** 0 or less when the order names none. */
  Mesa: number
  Itens: ItemPlavio[]
}

const [start, end] = ['{#*}', '{*#}']
const mostUnits = 100_000

/** With a decimal point or comma; beside a point, commas mark the thousands. */
const decimal = (text = ''): number => (/^\s*[\d,]*\.?\d+\s*$/.test(text) ? cdbl2(text) : Number.NaN)
const whole = (text = ''): number => (ehNumerico(text) ? Math.trunc(Number(text)) : 0)

function quantity(value: number, code: string): number {
  if (value > 0 && value <= mostUnits) return value
  throw new Error(`Quantidade inválida no pedido (${code})`)
}

function price(text: string | undefined, code: string, decimals: number): number {
  const value = decimal(text)
  if (Number.isFinite(value)) return fomataValorNumerico(value, decimals)
  throw new Error(`Preço inválido no pedido (${code})`)
}

function adicional(written: string): AdicionalPlavio {
  const [Adicional = '', value, count, Fator = ''] = written.replace(/[[\]]/g, '').split('|')
  const Quantidade = quantity(Math.trunc(decimal(count)), Adicional)
  return { Adicional, Valor: price(value, Adicional, 6), Quantidade, Fator }
}

function item(fields: readonly string[]): ItemPlavio {
  const [, Produto = '', count, value, note = '', fraction, addOns = ''] = fields
  return {
    Produto,
    Quantidade: quantity(fomataValorNumerico(decimal(count), 4), Produto),
    PrecoVenda: price(value, Produto, 2),
    // The note goes on to the kitchen's printer, which takes tags and control characters as commands.
    OBS: note.replace(/[<>|\p{Cc}]/gu, ' ').trim(),
    IDFracao: Math.max(whole(fraction), 0),
    Adicionais: addOns.trim() ? addOns.trim().split('][').map(adicional) : [],
  }
}

/** Reads an order. What is wrong with it is an error that the user can read. */
export function convertPlavioJson(texto: string): PedidoPlavio {
  if (!texto.startsWith(start)) throw new Error('Erro validação Texto Inicio!')
  if (!texto.endsWith(end)) throw new Error('Erro validação Texto Fim!')
  const [head = [], ...items] = texto
    .replaceAll(start, '')
    .replaceAll(end, '')
    .split('}{')
    .map((record) => record.replace(/[{}]/g, '').split(';'))
  return { IDParceiro: whole(head[0]), Mesa: whole(head[1]), Itens: items.map(item) }
}
