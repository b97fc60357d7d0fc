import { Capacitor, registerPlugin } from '@capacitor/core'
import type { ScannerBroadcast } from '@/records/device'
import { listenToTypedScans } from './typedScans'

/** Passes on each text that the device's own scanner reads, until the returned function is called. */
type ListenToScanner = (broadcast: ScannerBroadcast, onScan: (text: string) => void) => () => void

interface ScannerBroadcasts {
  listen(
    options: { action: string; extra: string },
    onScan: (scan: { text: string } | null) => void,
  ): Promise<string>
  stop(): Promise<void>
}

const handheld: ListenToScanner = ({ Action, StringExtra }, onScan) => {
  const scanner = registerPlugin<ScannerBroadcasts>('ScannerBroadcasts')
  scanner.listen({ action: Action, extra: StringExtra }, (scan) => scan && onScan(scan.text))
  return () => void scanner.stop()
}

/** Scanners connected by cable or Bluetooth type what they read. */
const typing: ListenToScanner = (_, onScan) => listenToTypedScans(onScan)

export const listenToScanner = Capacitor.getPlatform() === 'android' ? handheld : typing
