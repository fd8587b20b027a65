// Shows the charges as they stand, and tells the venue what the customer does with one.
const main = document.querySelector('main')
let shown = ''

async function look(done = '') {
  // In the venue's network, only its terminals play the customer.
  const headers = { GuidTerminal: localStorage.guidHabilitacaoTerminal }
  const answer = await fetch('/cliente/agora', { method: 'POST', headers, body: done })
  const charges = await answer.text()
  // Redrawn for nothing, a button would slip from under the finger.
  if (charges !== shown) main.innerHTML = charges
  shown = charges
}

document.onclick = ({ target }) => target.matches('button') && look(target.value)

async function watch() {
  await look().catch(() => {})
  setTimeout(watch, 500)
}
watch()
