// The text of a Pix code, as the central bank lays it out: fields of number, length and value, and a checksum.

/** No bank knows this key: a real phone reads the code and pays nothing. */
const testKey = 'teste@kivpdv.invalid'

const field = (id: string, value: string): string => `${id}${String(value.length).padStart(2, '0')}${value}`

/** CRC-16/CCITT-FALSE. */
export function checksum(text: string): string {
  let crc = 0xffff
  for (const byte of Buffer.from(text)) {
    crc ^= byte << 8
    for (let bit = 0; bit < 8; bit++) crc = ((crc << 1) ^ (crc & 0x8000 ? 0x1021 : 0)) & 0xffff
  }
  return crc.toString(16).toUpperCase().padStart(4, '0')
}

/** A code that is paid once, of an amount, under the receiver's own name for the charge. */
export function brCode(Valor: number, txid: string): string {
  const fields: [id: string, value: string][] = [
    ['00', '01'],
    ['01', '12'],
    ['26', field('00', 'br.gov.bcb.pix') + field('01', testKey)],
    ['52', '0000'],
    ['53', '986'],
    ['54', Valor.toFixed(2)],
    ['58', 'BR'],
    ['59', 'TESTE SEM VALOR'],
    ['60', 'SAO PAULO'],
    ['62', field('05', txid)],
  ]
  const text = `${fields.map(([id, value]) => field(id, value)).join('')}6304`
  return text + checksum(text)
}
