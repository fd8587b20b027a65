declare module 'gifenc' {
  type Palette = number[][]
  interface Encoder {
    writeFrame(
      pixels: Uint8Array,
      width: number,
      height: number,
      options: {
        palette: Palette
        delay: number
        transparent: boolean
        transparentIndex: number
        dispose: number
      },
    ): void
    finish(): void
    bytes(): Uint8Array
  }
  const gifenc: {
    GIFEncoder(): Encoder
    quantize(rgba: Uint8Array, colors: number, options: { format: 'rgba4444'; oneBitAlpha: boolean }): Palette
    applyPalette(rgba: Uint8Array, palette: Palette, format: 'rgba4444'): Uint8Array
  }
  export default gifenc
}
