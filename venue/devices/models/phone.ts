// A phone: the shell, and none of the maker's printers and readers.
import type { Model } from '../page/device'

export default { id: 'celular', name: 'Celular', printer: 'Nenhuma', equip() {} } satisfies Model
