import { useEffect } from "react";
import { useToast } from "@/ui/overlays/toast";
import type { ToastApi } from "@/ui/overlays/toast-host";

export interface DesktopIpcErrorReport {
  error: unknown;
  /** What the person reads. */
  message: string;
  /** What stands before the error in the log. */
  logLabel: string;
}

export function reportDesktopIpcError({
  error,
  message,
  logLabel,
  toast,
}: DesktopIpcErrorReport & { toast: ToastApi }) {
  console.error(logLabel, error);
  toast.error(message);
}

export function useDesktopIpcErrorReporter() {
  const toast = useToast();
  return (report: DesktopIpcErrorReport) => reportDesktopIpcError({ ...report, toast });
}

const reported = new WeakSet<Error>();

/** Reports the error of a query, each error once, however many show the query. */
export function useDesktopIpcQueryErrorToast({
  error,
  message,
  logLabel,
}: DesktopIpcErrorReport & { error: Error | null }): void {
  const toast = useToast();
  useEffect(() => {
    if (!error || reported.has(error)) return;
    reported.add(error);
    reportDesktopIpcError({ error, message, logLabel, toast });
  }, [error, message, logLabel, toast]);
}
