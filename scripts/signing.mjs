import { createPublicKey, sign } from 'node:crypto'

const SIGNATURE_LENGTH = 64

/**
 * Signs an update package, which stays a plain zip: its comment becomes the signature over all
 * bytes before it, by a key of the curve P-256. src/utils/resourcePackage.ts checks it.
 */
export function signPackage(zip, key) {
  const content = Buffer.from(zip)
  // A zip without a comment ends with the length of the comment.
  content.writeUInt16LE(SIGNATURE_LENGTH, content.length - 2)
  return Buffer.concat([content, sign('sha256', content, { key, dsaEncoding: 'ieee-p1363' })])
}

/** What an app built with it checks packages against. */
export const publicHalf = (key) =>
  createPublicKey(key).export({ type: 'spki', format: 'der' }).toString('base64')
