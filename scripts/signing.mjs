import { createPublicKey, sign } from 'node:crypto'

const SIGNATURE_LENGTH = 64

/**
 * Signs an update package, which remains a plain zip: its comment becomes the signature of all bytes before
 * it, by a key of the curve P-256. src/features/updates/resourcePackage.ts verifies it.
 */
export function signPackage(zip, key) {
  const content = Buffer.from(zip)
  // A zip without a comment ends with the comment's length.
  content.writeUInt16LE(SIGNATURE_LENGTH, content.length - 2)
  return Buffer.concat([content, sign('sha256', content, { key, dsaEncoding: 'ieee-p1363' })])
}

/** Returns the public key, by which an app verifies its packages. */
export const publicKeyOf = (key) =>
  createPublicKey(key).export({ type: 'spki', format: 'der' }).toString('base64')
