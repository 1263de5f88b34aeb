import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { useState, type ReactNode } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import "@/i18n/i18n";
import "@/ui/register-themes";
import { CommandCenterProvider } from "@/ui/commands/command-center-provider";
import { KeyboardActionDispatcherProvider } from "@/ui/keyboard/keyboard-action-dispatcher-provider";
import { ToastApiProvider, ToastProvider } from "@/ui/overlays/toast";
import type { ToastApi } from "@/ui/overlays/toast-host";

const metrics = { frame: { x: 0, y: 0, width: 1280, height: 800 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };

interface Props {
  children: ReactNode;
  /** What has been asked of hosts. Without one, nothing yet. */
  queryClient?: QueryClient;
  /** Hears what the person would be told. Without one it is shown. */
  toast?: ToastApi;
}

/** What the app has around each of its parts. */
export function FakeApp({ children, queryClient, toast }: Props) {
  const [ownClient] = useState(() => new QueryClient());
  return (
    <QueryClientProvider client={queryClient ?? ownClient}>
      <SafeAreaProvider initialMetrics={metrics}>
        <KeyboardActionDispatcherProvider>
          <CommandCenterProvider>
            {toast ? (
              <ToastApiProvider api={toast}>{children}</ToastApiProvider>
            ) : (
              <ToastProvider>{children}</ToastProvider>
            )}
          </CommandCenterProvider>
        </KeyboardActionDispatcherProvider>
      </SafeAreaProvider>
    </QueryClientProvider>
  );
}
