// Any operation of the device can fall silent: the application then has to go on without its answer.
import { draw, html } from '../../../src/ui/html'
import type { Device } from '../page/device'

export default function silence(device: Device): void {
  const { root } = device.panel('Defeito', html`<label>Não responde <select></select></label>`)
  const select = root.querySelector('select')!
  select.onchange = () => {
    device.silent = select.value
  }
  // All parts have equipped the device by then.
  device.onStart(() => {
    draw(
      select,
      ['', ...device.operations].map((name) => html`<option>${name}</option>`),
    )
    select.value = device.silent
  })
}
