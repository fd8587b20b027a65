import { beforeAll, expect, test } from 'vitest'
import { masterOperator } from '../../core/build-settings'
import { registerFunctions } from '../../core/calls'
import { defineLeiaute } from '../../core/downloaded/kinds'
import { type Operador, replace } from '../../core/downloaded/records'
import { replaceTerminalSettings } from '../../core/downloaded/settings'
import { modules } from '../../functions'
import { defineUsuarioLogado } from '../../terminal/operators'
import { buildForms, control } from '../../ui/form'
import { montaMenu } from './menu'

beforeAll(() => {
  registerFunctions(modules)
  buildForms(document.body)
  replace.jsonOperadores([{ ID: 1, Codigo: masterOperator } as Operador])
  defineUsuarioLogado(0)
})

const atExit = { IDTipoOperacao: 4, PDV: 1, Mesa: true }
const register = { PDV: 1, Balcao: true, Mesa: true }
const launch = { IDTipoOperacao: 2 }
const money = 'Assinadas, Fechar Caixa, Sangria, Lista Sangria, Troco Extra'

test.each<[string, object, { telaVenda: number; Mesa?: number; leiaute?: number }, string]>([
  ['the exit', atExit, { telaVenda: 3 }, 'Sincronizar, Sair'],
  [
    'the counter',
    register,
    { telaVenda: 1 },
    `Calculadora, Produtos, Setores, Teclado, Status Balcão, Pedido Online, Cupons, ${money}, Gaveta, Balanças, Relatórios, Sincronizar, Sair`,
  ],
  [
    'no table',
    register,
    { telaVenda: 3 },
    `Calculadora, Produtos, Setores, Teclado, Status Mesas, Pedido Online, Cupons, Venda Rápida, ${money}, Repique, Gaveta, Balanças, Mapa, Relatórios, Sincronizar, Sair`,
  ],
  [
    'a table',
    register,
    { telaVenda: 3, Mesa: 12 },
    `Calculadora, Produtos, Setores, Teclado, Status Mesas, Pedido Online, Cupons, Nome Mesa, Venda Rápida, ${money}, Repique, Gaveta, Balanças, Relatórios, Sincronizar, Sair`,
  ],
  [
    'an order pad that takes money',
    register,
    { telaVenda: 3, Mesa: 12, leiaute: 2 },
    `Calculadora, Setores, Teclado, Status Mesas, Pedido Online, Balcão, Cupons, Nome Mesa, Venda Rápida, ${money}, Repique, Gaveta, Balanças, Sincronizar, Sair`,
  ],
  [
    'an order pad that only takes orders',
    launch,
    { telaVenda: 4, leiaute: 2 },
    'Calculadora, Setores, Teclado, Status Cartões, Pedido Online, Mesa, Venda Rápida, Balanças, Mapa, Sincronizar, Sair',
  ],
])('the menu at %s', (_, terminal, { telaVenda, Mesa = 0, leiaute = 1 }, entries) => {
  localStorage.setItem('telaVenda', String(telaVenda))
  localStorage.setItem('MesaAtual', String(Mesa))
  replaceTerminalSettings(terminal)
  defineLeiaute(leiaute)
  montaMenu()
  const rows = [...control('lblMenu').querySelectorAll('.grow')]
  expect(rows.map((row) => row.textContent).join(', ')).toBe(entries)
})
