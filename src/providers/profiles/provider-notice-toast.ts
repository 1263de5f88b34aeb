import type { ProviderNotice } from "@/protocol/agent-records";
import type { ToastApi } from "@/ui/overlays/toast-host";

const WARNING_MS = 5000;

/** What a provider has to say about a change that was made. */
export function showProviderNoticeToast(toast: ToastApi, notice: ProviderNotice | null | undefined): void {
  if (!notice) return;
  const { type, message } = notice;
  if (type === "error") toast.error(message);
  else toast.show(message, { variant: type, ...(type === "warning" && { durationMs: WARNING_MS }) });
}
