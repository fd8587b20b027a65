// Short messages, above everything else on the screen.
export function Toast(texto: string): void {
  console.info(texto)
}
