// Puts new papers on top of each printer.
const printers = [...document.querySelectorAll('[data-printer]')]

async function look() {
  const known = printers.map(({ dataset }) => [dataset.printer, dataset.last])
  // In the venue's network, only its terminals see what it prints.
  const headers = { GuidTerminal: localStorage.guidHabilitacaoTerminal }
  const answer = await fetch(`/impressoras/novas?${new URLSearchParams(known)}`, { headers })
  if (answer.status === 403) {
    document.querySelector('main').textContent = await answer.text()
    return
  }
  for (const [printer, last, papers] of await answer.json()) {
    const place = printers.find(({ dataset }) => dataset.printer === printer)
    place.dataset.last = last
    place.querySelector('.papers').insertAdjacentHTML('afterbegin', papers)
  }
}

async function watch() {
  if (!document.hidden) await look().catch(() => {})
  setTimeout(watch, 1000)
}
watch()
