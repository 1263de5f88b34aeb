/**
 * Writes a byte count as short text, in steps of 1024.
 */
const KIB = 1024;
const MIB = 1024 * KIB;

export function formatFileSize(bytes: number): string {
  if (bytes < KIB) return `${bytes} B`;
  // One decimal: 1536 gives "1.5 KB". The unit is chosen before rounding, so 1048575 gives "1024.0
  // KB", and MB is the largest unit.
  return bytes < MIB ? `${(bytes / KIB).toFixed(1)} KB` : `${(bytes / MIB).toFixed(1)} MB`;
}
