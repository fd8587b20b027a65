export const periodos = [
  { ID: 1, Nome: 'Manhã' },
  { ID: 2, Nome: 'Tarde' },
  { ID: 3, Nome: 'Noite' },
]

export const nomeDoPeriodo = (Periodo: string): string =>
  periodos.find(({ ID }) => ID === Number(Periodo))?.Nome ?? 'N/C'
