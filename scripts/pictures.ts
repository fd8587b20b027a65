// npm run pictures: draws public/imagens from one icon set, in the browser that the tests use. Icons are drawn at
// several times the size at which they show, so that they stay sharp on dense screens.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { findBrowser } from './browser.mjs'

const folder = fileURLToPath(new URL('../public/imagens/', import.meta.url))
const icons = new URL('../node_modules/lucide-static/icons/', import.meta.url)

const white = '#fff'
const ink = '#00253f'
const navy = '#00355c'
const grey = '#9aa8b5'
const green = '#0a8f43'
const yellow = '#f2b200'
const orange = '#f07d00'
const red = '#d3202c'

interface Picture {
  svg: string
  width: number
  height: number
}

/** The drawing of an icon, without the size and the colour that it comes with. */
const strokes = (name: string): string =>
  readFileSync(new URL(`${name}.svg`, icons), 'utf8').replace(/^[\s\S]*?<svg[^>]*>|<\/svg>\s*$/g, '')

const svg = (width: number, height: number, content: string, view = '0 0 24 24'): Picture => ({
  width,
  height,
  svg: `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${view}">${content}</svg>`,
})

const drawn = (name: string, colour: string, attributes = ''): string =>
  `<g fill="none" stroke="${colour}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round" ${attributes}>${strokes(name)}</g>`

const icon = (name: string, colour = white): Picture => svg(128, 128, drawn(name, colour))

const written = (text: string, size: number, colour: string, x = 12, y = 12): string =>
  `<text x="${x}" y="${y}" fill="${colour}" font-family="Arial, 'Liberation Sans', sans-serif" font-weight="700" font-size="${size}" text-anchor="middle" dominant-baseline="central">${text}</text>`

/** Another company's mark: its initials on its colour. */
const initials = (text: string, colour: string): Picture =>
  svg(
    128,
    128,
    `<circle cx="12" cy="12" r="12" fill="${colour}"/>${written(text, text.length > 1 ? 10 : 14, white)}`,
  )

const word = (text: string): Picture => svg(128, 128, written(text, 9.5, white))

/** The mark of this product: a K whose arms open like a door. */
const mark = `<rect width="24" height="24" rx="6" fill="${navy}"/><g fill="none" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"><path d="M7.5 6v12" stroke="${white}"/><path d="M16.5 6 10.5 12l6 6" stroke="#3fd07f"/></g>`

const pictures: Record<string, Picture> = {
  'ico_close.png': icon('x'),
  'ico_close_bco_trans.png': icon('x'),
  'arrow-31.png': icon('arrow-left'),
  'arrow-38.png': icon('chevron-right'),
  'preto/arrow-24.png': icon('chevron-down', ink),
  'seta_baixo_cinza.png': icon('chevron-down', '#5b6b79'),
  'check-4-branco.png': icon('check'),
  'checkedbox.png': icon('square-check-big'),
  'optionselected.png': svg(
    128,
    128,
    `${drawn('circle', green)}<circle cx="12" cy="12" r="5.5" fill="${green}"/>`,
  ),
  'optionsilver.png': icon('circle', grey),
  'add-1.png': icon('plus'),
  'minus-2.png': icon('minus'),
  'delete-1.png': icon('trash-2'),
  'delete-tag-white.png': icon('delete'),
  'magnifier.png': icon('search'),
  'transfer-6.png': icon('arrow-left-right'),
  'information.png': icon('info', '#0b62a8'),

  'sacola.png': icon('shopping-bag'),
  'entrega_branco.png': icon('motorbike'),
  'atendente_branco.png': icon('hand-platter'),
  'atendente_vermelho.png': icon('hand-platter', '#ff8b8b'),
  'atendimento_branco.png': icon('concierge-bell'),
  'cartoes_branco.png': icon('credit-card'),
  'ticket.png': icon('ticket'),
  'rocket.png': icon('rocket'),
  'pizza.png': icon('pizza'),
  'clipbranco.png': icon('notebook-pen'),
  'conta_branco.png': icon('receipt-text'),
  'pedido_branco.png': icon('clipboard-list'),
  'ico_enviado-loja_on.png': icon('clipboard-pen'),
  'cash-register.png': icon('banknote'),
  'calculadora.png': icon('calculator'),
  'balanca.png': icon('scale'),
  'pessoas.png': icon('users'),
  'usuario_branco.png': icon('user'),
  'local_branco.png': icon('map-pin'),
  'map-location.png': icon('map-pinned'),
  'relogio3_branco.png': icon('clock-3'),
  'ico_horario_3.png': icon('clock-3'),
  'bubble-conversation-4.png': icon('messages-square'),
  'remote.png': icon('screen-share'),
  'ComTransp.png': word('COM'),
  'SemTransp.png': word('SEM'),

  // The state of a delivery, on light rows.
  'entrega_laranja.png': icon('motorbike', orange),
  'entrega_verde2.png': icon('motorbike', green),
  'entrega_vermelha.png': icon('motorbike', red),
  'retiradabalcao.png': icon('store', navy),
  'appEntregadoresCinza.png': icon('smartphone', grey),
  'appEntregadoresamarelo.png': icon('smartphone', yellow),
  'appEntregadoresbranco.png': icon('smartphone'),
  'appEntregadoresverde.png': icon('smartphone', green),
  'appEntregadoresvermelho.png': icon('smartphone', red),

  'PlavioPq.png': initials('P', '#6a3fb5'),
  'IfoodPq.png': initials('i', '#ea1d2c'),
  'UberPq.png': initials('U', '#111'),
  'RappiPq.png': initials('R', '#ff441f'),
  'WabizPq.png': initials('W', '#0072ce'),
  'TelPq.png': svg(
    128,
    128,
    `<circle cx="12" cy="12" r="12" fill="${navy}"/>${drawn('phone', white, 'transform="translate(5.4 5.4) scale(.55)"')}`,
  ),
  'logoPIX.png': svg(594, 210, written('Pix', 50, '#12877a', 99, 36), '0 0 198 70'),

  'logo.png': svg(
    960,
    288,
    `<g transform="translate(2 3) scale(.75)">${mark}</g>${written('KivPDV', 13, navy, 51, 12.6)}`,
    '0 0 80 24',
  ),
  'Quelvaranovo.jpg': svg(
    640,
    248,
    `<rect width="160" height="62" fill="${white}"/>${written('Quelvara', 28, navy, 80, 32)}`,
    '0 0 160 62',
  ),
  'instrucao-mp.png': svg(
    800,
    800,
    `<rect width="400" height="400" rx="28" fill="${white}"/>
    ${drawn('smartphone-nfc', navy, 'transform="translate(98 34) scale(8.5)"')}
    ${written('Pague na maquininha', 32, navy, 200, 284)}${written('Aproxime ou insira o cartão', 24, '#46586a', 200, 334)}`,
    '0 0 400 400',
  ),
}

/** Paints a picture, and gives the file's bytes. */
const paint = (page: Page, picture: Picture, type: 'image/png' | 'image/jpeg'): Promise<string> =>
  page.evaluate(
    async ([{ svg, width, height }, type]) => {
      const image = new Image(width, height)
      image.src = `data:image/svg+xml,${encodeURIComponent(svg)}`
      await image.decode()
      const canvas = new OffscreenCanvas(width, height)
      const context = canvas.getContext('2d')!
      context.drawImage(image, 0, 0, width, height)
      const bytes = new Uint8Array(await (await canvas.convertToBlob({ type, quality: 0.92 })).arrayBuffer())
      let text = ''
      for (let start = 0; start < bytes.length; start += 8192)
        text += String.fromCharCode(...bytes.subarray(start, start + 8192))
      return btoa(text)
    },
    [picture, type] as const,
  )

function save(name: string, bytes: Uint8Array | string): void {
  mkdirSync(dirname(folder + name), { recursive: true })
  writeFileSync(folder + name, bytes)
}

const browser = await chromium.launch({ executablePath: findBrowser() })
const page = await browser.newPage()
for (const [name, picture] of Object.entries(pictures))
  save(
    name,
    Buffer.from(await paint(page, picture, name.endsWith('.jpg') ? 'image/jpeg' : 'image/png'), 'base64'),
  )
save('icon.svg', `${svg(64, 64, mark).svg}\n`)
await browser.close()
