// The cash dates that a report is asked for, and the one that is chosen. It imports only the ground, so that a report
// may declare its grid while it loads.

import { GivenUp } from '../core/calls'
import type { Parameters } from '../core/server/address'
import { consulta } from '../core/server/question'
import { guid, number, partial, type Read, readAll, shape, text } from '../core/shape'
import { chamaMsgDaz } from '../ui/dialogs/message'
import type { Grid } from '../ui/grid/grid'
import { grid } from '../ui/grid/grid'
import { Toast } from '../ui/toast'

export const DataCaixa = shape({
  Nome: text,
  /** As the server wants it back. */
  DataCaixaFormatada: text,
  /** Where the dates are listed by cash register: the session. */
  ...partial({ IDItem: number, GUIDItem: guid, IDCaixa: number }),
})
export type DataCaixa = Read<typeof DataCaixa>

/** The dates by day, or by cash register. Without any there is no report. */
export async function chamaDatasCaixa(porCaixa = false): Promise<DataCaixa[]> {
  const jsonDataCaixa = await consulta('RetornaDatasCaixa', 'retornachamaDatasCaixa', {
    IDCaixa: Number(porCaixa),
  })
  if (jsonDataCaixa.length) return jsonDataCaixa
  chamaMsgDaz('Nenhum caixa encontrado nos ultimos 90 dias!')
  throw new GivenUp()
}

export const retornachamaDatasCaixa = (texto: string): DataCaixa[] => readAll(DataCaixa, texto)

/** A grid of which one row is chosen: by a touch, by the arrows, and once more by Enter. */
export const gradeDeEscolha = <T extends { Nome: string }>(
  id: string,
  title: string,
  chosen: (row: T) => void,
): Grid<T> =>
  grid<T>({
    id,
    label: title,
    columns: [{ title, field: 'Nome' }],
    onChoose: ([row]) => row && chosen(row),
    onOpen: chosen,
  })

/** The date that is chosen in a grid; without one, that is told. */
export function dataCaixaSelecionada({ chosen: [data] }: Grid<DataCaixa>): DataCaixa | undefined {
  if (!data) Toast('Selecione uma data na lista!')
  return data
}

/** How a date is named to the server: with its session, where it has one. */
export const parametrosDaData = ({
  DataCaixaFormatada,
  IDItem,
  GUIDItem,
  IDCaixa,
}: DataCaixa): Parameters => ({
  DataCaixa: DataCaixaFormatada,
  ...(IDItem !== undefined && { IDAbertura: IDItem, GUIDAbertura: GUIDItem, IDCaixa }),
})
