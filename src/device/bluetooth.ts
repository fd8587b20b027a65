// The serial line of the device's Bluetooth, as its shell offers it.

export interface AparelhoBluetooth {
  name: string
  address: string
  id: string
}

type Callbacks<T = unknown> = [done: (value: T) => void, failed: (error: unknown) => void]

export interface BluetoothSerial {
  /** Reports each paired device by itself. */
  list(...callbacks: Callbacks<AparelhoBluetooth>): void
  connect(address: string, ...callbacks: Callbacks): void
  write(text: string, ...callbacks: Callbacks): void
  /** What has arrived so far. */
  read(...callbacks: Callbacks<string | null>): void
  clear(...callbacks: Callbacks): void
}

function run<T>(operation: (serial: BluetoothSerial, ...callbacks: Callbacks<T>) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    const { bluetoothSerial } = globalThis as { bluetoothSerial?: BluetoothSerial }
    if (!bluetoothSerial) throw new Error('Este aparelho não oferece Bluetooth')
    operation(bluetoothSerial, resolve, (error) => reject(new Error(String(error))))
  })
}

/** Nothing says which device is the last: the others have come this long after the first. */
const listingTime = 1000

/** The paired devices. Without any there is no answer. */
export function pairedDevices(): Promise<AparelhoBluetooth[]> {
  const devices: AparelhoBluetooth[] = []
  return run((serial, done, failed) =>
    serial.list((device) => {
      if (devices.push({ ...device }) === 1) setTimeout(() => done(devices), listingTime)
    }, failed),
  )
}

export const connectSerial = (address: string): Promise<unknown> =>
  run((serial, ...callbacks) => serial.connect(address, ...callbacks))

/** Sends a text, and gives what has arrived by then. */
export async function askSerial(text: string): Promise<string> {
  await run((serial, ...callbacks) => serial.write(text, ...callbacks))
  return (await run<string | null>((serial, ...callbacks) => serial.read(...callbacks))) ?? ''
}

export const clearSerial = (): Promise<unknown> => run((serial, ...callbacks) => serial.clear(...callbacks))
