import { QueryClientProvider } from "@tanstack/react-query";
import { ExpoRoot } from "expo-router";
import type { ctx } from "expo-router/_ctx";
import { useState } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { queryClient } from "@/base/query-client";
import { I18nProvider } from "@/ui/i18n-provider";
import { patientRoutes } from "./patient-routes";
import { RootErrorBoundary } from "./root-error-boundary";

export function RootApp() {
  return <RootRouter context={patientRoutes} />;
}

/** After a reload the app starts where no single screen's fault can bring it down again. */
const afterReload = "/open-project";

/** The few providers that outlive everything else, around the router. */
export function RootRouter({ context }: { context: typeof ctx }) {
  const [reloadCount, setReloadCount] = useState(0);
  const start = reloadCount === 0 ? {} : { location: afterReload, linking: { getInitialURL: () => afterReload } };
  return (
    <QueryClientProvider client={queryClient}>
      <I18nProvider>
        <SafeAreaProvider>
          <RootErrorBoundary key={reloadCount} onReload={() => setReloadCount((count) => count + 1)}>
            <ExpoRoot context={context} {...start} />
          </RootErrorBoundary>
        </SafeAreaProvider>
      </I18nProvider>
    </QueryClientProvider>
  );
}
