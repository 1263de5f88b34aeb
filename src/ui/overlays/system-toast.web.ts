/**
 * Shows nothing and answers false, so `show` goes on to its own toast.
 */
export function showSystemToast(_message: string, _durationMs: number | null): boolean {
  return false;
}
