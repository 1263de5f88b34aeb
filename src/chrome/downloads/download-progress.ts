export interface DownloadProgress {
  /** From 0 to 1. */
  percent: number;
  bytesWritten: number;
  totalBytes: number;
  /** Bytes per second, on average since the start. */
  speed: number;
  /** Seconds left. */
  eta: number;
}

/** Null while it is not known how much is to come. */
export function measureDownloadProgress(
  { bytesWritten, totalBytes }: { bytesWritten: number; totalBytes: number },
  elapsedMs: number,
): DownloadProgress | null {
  if (totalBytes <= 0) return null;
  const speed = elapsedMs > 0 ? bytesWritten / (elapsedMs / 1000) : 0;
  const eta = speed > 0 ? (totalBytes - bytesWritten) / speed : 0;
  return { percent: bytesWritten / totalBytes, bytesWritten, totalBytes, speed, eta };
}

export function formatSpeed(bytesPerSecond: number): string {
  if (bytesPerSecond < 1024) return `${Math.round(bytesPerSecond)} B/s`;
  if (bytesPerSecond < 1024 ** 2) return `${(bytesPerSecond / 1024).toFixed(1)} KB/s`;
  return `${(bytesPerSecond / 1024 ** 2).toFixed(1)} MB/s`;
}

export function formatEta(seconds: number): string {
  if (seconds < 1) return "< 1s";
  // Rounded before it is split, or it would come to 60 seconds.
  const whole = Math.round(seconds);
  return whole < 60 ? `${whole}s` : `${Math.floor(whole / 60)}m ${whole % 60}s`;
}
