// Passwords of operators. A terminal checks them without asking the server, and its device can be lost or opened:
// what is kept is a salted hash, made the moment the operators arrive.
import { pbkdf2 } from '@noble/hashes/pbkdf2.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, hexToBytes, randomBytes } from '@noble/hashes/utils.js'

// A few digits can't resist somebody who owns the device and has time. This many rounds cost a login nothing, and a
// list of a hundred operators about a tenth of a second.
const rounds = 1000

const hash = (number: number, salt: Uint8Array): string =>
  bytesToHex(pbkdf2(sha256, String(number), salt, { c: rounds, dkLen: 16 }))

/** What may be kept of a password. Passwords are whole numbers: 0042 and 42 are the same one. */
export function hashPassword(senha: number | string): string {
  const salt = randomBytes(8)
  return `${bytesToHex(salt)}.${hash(Number.parseInt(String(senha), 10), salt)}`
}

export function isPassword(typed: string, kept: string): boolean {
  const [salt = '', expected] = kept.split('.')
  return /^\s*\d+\s*$/.test(typed) && hash(Number(typed), hexToBytes(salt)) === expected
}
