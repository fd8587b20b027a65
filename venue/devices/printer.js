// The printer of a card terminal, for a browser: the application in the frame finds it where the maker's plug-in would
// be. Its paper comes out beside the frame, and it can run out.
const rollLength = 300
const papers = document.querySelector('.papers')
let paperLeft = rollLength
let isOpen = false

function setPaper(lines) {
  paperLeft = lines
  document.querySelector('output').textContent = lines ? `Papel para ${lines} linhas` : 'Sem papel'
}

/** Prints all of a text, or nothing. The drawer opens without paper. */
async function print(text) {
  const lines = text === '<g></g>' ? 0 : text.split('\n').length
  if (!isOpen) throw new Error('Impressora fechada')
  if (lines > paperLeft) {
    setPaper(0)
    throw new Error('Sem papel')
  }
  const drawn = await fetch('/aparelho/papel', { method: 'POST', body: text })
  papers.insertAdjacentHTML('afterbegin', await drawn.text())
  setPaper(paperLeft - lines)
}

const steps = {
  AbreConexaoImpressora() {
    isOpen = true
  },
  Initialize() {
    isOpen = true
  },
  ImpressaoTextoKivPrint: ({ dados }) => print(dados),
  ImprimeXMLSAT: ({ dados }) => print(`SAT\n${dados}`),
  ImprimeXMLNFCe: ({ dados }) => print(`NFC-e\n${dados}`),
  Corte() {},
  FechaConexaoImpressora() {
    isOpen = false
  },
}

/** Operations answer in callbacks, which come after the options where there are any. */
const operation =
  (step) =>
  async (...parameters) => {
    const [done, failed] = parameters.slice(-2)
    try {
      done(await step(parameters[0]))
    } catch (error) {
      failed(error.message)
    }
  }

const printer = Object.fromEntries(Object.entries(steps).map(([name, step]) => [name, operation(step)]))
window.plugins = { QuelvaraPluginsIntegration: { ElginM10Terminal: printer, TecToySumniD2Mini: printer } }

document.querySelector('#trocar').onclick = () => setPaper(rollLength)
document.querySelector('#acabar').onclick = () => setPaper(0)
setPaper(rollLength)
