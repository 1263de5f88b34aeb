import { useEffect, useRef } from "react";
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

/** Reports the error of a query, each error once. */
export function useDesktopIpcQueryErrorToast({ error, message, logLabel }: DesktopIpcErrorReport): void {
  const toast = useToast();
  const reported = useRef<unknown>(null);
  useEffect(() => {
    if (!error || error === reported.current) return;
    reported.current = error;
    reportDesktopIpcError({ error, message, logLabel, toast });
  }, [error, message, logLabel, toast]);
}
