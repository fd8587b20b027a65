// As much of the table library as the grids use. It is a file of its own in the built page.
import {
  ColumnCalcsModule,
  FilterModule,
  FormatModule,
  GroupRowsModule,
  InteractionModule,
  MoveColumnsModule,
  ResizeTableModule,
  SortModule,
  Tabulator,
} from 'tabulator-tables'

Tabulator.registerModule([
  ColumnCalcsModule,
  FilterModule,
  FormatModule,
  GroupRowsModule,
  InteractionModule,
  MoveColumnsModule,
  ResizeTableModule,
  SortModule,
])

export { Tabulator }
