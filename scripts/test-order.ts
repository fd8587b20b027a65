/** No test leans on the one before: each day has another order. What fails can be played again all day, and after it by its seed. */
export const testOrder = {
  shuffle: { tests: true },
  seed: Number(new Date().toISOString().slice(0, 10).replaceAll('-', '')),
}
