// What was printed: the venue's print jobs, and the papers that come out of a stand-in printer.
import type { Page } from 'playwright-core'
import { printJobs } from '../../venue/books/records'
import type { RunningVenue } from '../../venue/server/server'

interface Jobs {
  IDTipoImpressao?: number
  IDLocalImpressao?: number
}

/** The texts of the venue's print jobs, with their tags. */
export const jobTexts = ({ records }: RunningVenue, which: Jobs = {}): string[] =>
  records.find(printJobs, { ...which }).map(({ Texto }) => String(Texto))

/** A job's words in one line, without tags and rules. */
export const wordsOf = (job: string): string => job.replace(/(<.*?>|\|qbr\||[\s=]|-{3,})+/g, ' ')

/** The words of each job of a kind. */
export const printed = (venue: RunningVenue, IDTipoImpressao: number): string[] =>
  jobTexts(venue, { IDTipoImpressao }).map(wordsOf)

const linesOf = (job: string): string =>
  job
    .replaceAll('|qbr|', '\n')
    .replace(/<\/?\w+>/g, '')
    .replace(/ +/g, ' ')

/** The jobs that hold a text, line by line, without their tags and with single blanks. */
export const printedWith = (venue: RunningVenue, text: string): string[] =>
  jobTexts(venue)
    .map(linesOf)
    .filter((job) => job.includes(text))

/** What came out of the printers of a page, or of one of them, the oldest first. */
export async function papersOn(page: Page, printer?: string): Promise<string[]> {
  const tray = page.getByRole('log', { name: printer, exact: true })
  return (await tray.locator('article').allTextContents()).reverse()
}
