import { createContext, use, type ReactNode } from "react";
import { useToastHost, type ToastApi } from "./toast-host";
import { ToastViewport } from "./toast-viewport";

const ToastApiContext = createContext<ToastApi | null>(null);

/** Hands a toast API to children that are drawn apart from the tree it comes from. */
export function ToastApiProvider({ api, children }: { api: ToastApi; children: ReactNode }) {
  return <ToastApiContext value={api}>{children}</ToastApiContext>;
}

export function useToast(): ToastApi {
  const api = use(ToastApiContext);
  if (!api) throw new Error("useToast must be used within ToastProvider");
  return api;
}

/** The app's own toasts, just below its header. */
export function ToastProvider({ children }: { children: ReactNode }) {
  const { api, toast, dismiss } = useToastHost();
  return (
    <ToastApiProvider api={api}>
      {children}
      <ToastViewport toast={toast} onDismiss={dismiss} />
    </ToastApiProvider>
  );
}
