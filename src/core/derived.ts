// What is looked up at every touch is derived once from the lists that the server sent. Lists are replaced as a
// whole, so a new list is all that it takes to know that something derived from it is old.

/**
 * Something built from lists, at its first use and again once one of them was replaced:
 *
 *     const byLetter = derived(() => [jsonProdutos], (produtos) => groupByLetter(produtos))
 *     byLetter().get('P')
 */
export function derived<const Sources extends readonly unknown[], Result>(
  sources: () => Sources,
  build: (...sources: Sources) => Result,
): () => Result {
  let built: { from: Sources; result: Result } | undefined
  return () => {
    const now = sources()
    if (!built || now.some((source, index) => source !== built!.from[index]))
      built = { from: now, result: build(...now) }
    return built.result
  }
}
