/** The amount that somebody typed. Not a number for letters, signs and thousands marks: 1.000 may mean one or a thousand. */
export function valorEmDinheiro(texto: string): number {
  const typed = texto.trim()
  return /^\d*([.,]\d{0,2})?$/.test(typed) ? Number(typed.replace(',', '.')) : Number.NaN
}
