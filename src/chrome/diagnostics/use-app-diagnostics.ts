import { useCallback, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHosts } from "@/host-runtime/use-hosts";
import { createAppDiagnosticRun } from "./app-diagnostic-run";
import type { AppFacts } from "./collect-app-diagnostics";

/** Gathers the report whenever it is opened, and anew when the hosts or the language change. */
export function useAppDiagnostics(visible: boolean, { appVersion, isDesktopApp }: AppFacts) {
  const { t } = useTranslation();
  const hosts = useHosts();
  const [run] = useState(() => createAppDiagnosticRun());

  const refresh = useCallback(() => {
    const store = getHostRuntimeStore();
    void run.start({
      appVersion,
      isDesktopApp,
      hosts,
      getSnapshot: (serverId) => store.getSnapshot(serverId),
      labels: {
        client: t("settings.diagnostics.app.progress.client"),
        desktop: t("settings.diagnostics.app.progress.desktop"),
      },
    });
  }, [run, hosts, t, appVersion, isDesktopApp]);

  useEffect(() => {
    if (!visible) return;
    refresh();
    return run.stop;
  }, [visible, refresh, run]);
  return { diagnostics: useStore(run.store), refresh };
}
