// What somebody sees who glances at the screen of a cash register or an order pad.

export interface Payment {
  form: string
  amount: string
  /** It was taken earlier, as a part of the account. */
  part: boolean
}

export interface Sight {
  /** The dialog on top by its name; none over the sales screen. */
  dialog: string
  /** What the dialog says. */
  text: string
  /** What can be touched, by name. */
  buttons: string[]
  /** What the field asks for in which the typing lands. */
  asks: string
  /** What is served: `3:12` is table 12. */
  place: string
  /** What is still to be paid, and what goes back. */
  missing: string
  change: string
  /** A card or a Pix was asked for the money, and hasn't answered. */
  charging: boolean
  payments: Payment[]
  /** The numbers of the deliveries on the board. */
  deliveries: string[]
  /** The messages that came and went since the last glance. */
  toasts: string[]
}

declare const unreadToasts: Set<HTMLElement>

/** Runs in the browser. Nothing while the screen is busy, unless one may go on all the same. */
export function glance(): Sight | undefined {
  const offersExit = document.querySelector('#frmBloqueio button')
  if (!offersExit && document.querySelector('#frmBloqueio, body[aria-busy]')) return undefined
  const open = document.querySelectorAll('dialog:modal')
  // The backdrop of the one on top fills the window.
  const top =
    (open.length > 1 ? document.elementFromPoint(0, 0)?.closest('dialog:modal') : open[0]) ?? document.body
  const words = (element: Element | null): string =>
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden isn't seen
    element instanceof HTMLElement ? element.innerText.replace(/\s+/g, ' ').trim() : ''
  const seen = (selector: string): Element[] =>
    [...top.querySelectorAll(selector)].filter((element) => element.checkVisibility())
  const toasts = [...unreadToasts].map((toast) => toast.textContent!.replace(/\s+/g, ' ').trim())
  unreadToasts.clear()
  return {
    dialog: top.getAttribute('aria-label') ?? '',
    text: top === document.body ? '' : words(top).replace(words(top.querySelector('#toastme')), ''),
    buttons: seen('button').map((button) => button.getAttribute('aria-label') || words(button)),
    // A touch beside the field has taken its focus, and the keys still write there.
    asks:
      (document.activeElement?.closest('[placeholder]') ?? seen('.entry')[0])?.getAttribute('placeholder') ??
      '',
    place: `${localStorage.telaVenda}:${localStorage.MesaAtual}`,
    missing: seen('.balance .missing').map(words).join(' '),
    change: seen('.balance .change').map(words).join(' '),
    charging: seen('.balance .pending').some((amount) => words(amount).startsWith('Cobrando')),
    payments: seen('.payment').map((row) => ({
      form: words(row.querySelector('strong')),
      amount: words(row.querySelector('.figure')),
      part: /Parcial/.test(words(row)),
    })),
    deliveries: seen('.tabulator-row [tabulator-field="IDPedido"]').map(words),
    toasts,
  }
}
