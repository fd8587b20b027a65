// Fiscal documents. This venue issues none that count: they are test documents, and say so.

export function selecionaStatusNFCe(): string {
  return JSON.stringify([{ OffLine: false }])
}
