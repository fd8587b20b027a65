// A card terminal with a printer of its own, as a page: `/aparelho/` shows the application in its shell, and beside it
// the paper that comes out.
import { readFileSync } from 'node:fs'
import { lineEnd } from '../../src/device/print-tags'
import { html } from '../../src/ui/html'
import { drawPaper } from '../paper/draw'
import { type PageFile, pageFile, programPage } from '../server/page'
import { shell } from './shell'

const page = (): PageFile =>
  programPage(
    'Terminal com impressora',
    html`<body class="device">
      <section>
        <h2><output></output></h2>
        <button type="button" id="trocar">Trocar bobina</button>
        <button type="button" id="acabar">Acabar papel</button>
        <div class="papers" tabindex="0" role="log" aria-label="Impressora do terminal"></div>
      </section>
      <script src="/aparelho/printer.js"></script>
      <iframe src="/aparelho/pdv" title="KivPDV"></iframe>
    </body>`,
  )

// Compiled on the fly, a function may name its own parts with this.
const helper = 'var __name = (part) => part'

/** The application's page, which finds the shell and its plug-ins before it starts. */
async function application(folder: string): Promise<PageFile | undefined> {
  const file = await pageFile(folder, '/')
  const start = `<base href="/" /><script>${helper};(${shell})({ uuid: 'aparelho', plugins: parent.plugins })</script>`
  return file && { ...file, content: Buffer.from(String(file.content).replace('<head>', `<head>${start}`)) }
}

/** What is at an address below `/aparelho/`; `text` is what the printer is to draw. */
export async function terminalPage(
  folder: string,
  path: string,
  text: string,
): Promise<PageFile | undefined> {
  if (path === '/aparelho/pdv') return application(folder)
  if (path === '/aparelho/printer.js')
    return { type: 'text/javascript', content: readFileSync(new URL('printer.js', import.meta.url)) }
  if (path !== '/aparelho/papel') return page()
  const paper = html`<article>${drawPaper(text.replaceAll('\n', lineEnd))}</article>`
  return { type: 'text/html; charset=utf-8', content: Buffer.from(String(paper)) }
}
