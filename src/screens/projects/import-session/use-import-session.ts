import { useCallback } from "react";
import { useTranslation } from "react-i18next";
import { useHostChooser } from "@/screens/hosts/use-host-chooser";
import { openImportSession } from "./import-session-store";

/** Gives what starts the import of a session from any host. It asks which one where there is a choice. */
export function useImportSession(): () => void {
  const { t } = useTranslation();
  const chooseHost = useHostChooser();
  return useCallback(() => {
    chooseHost({
      title: t("importSession.chooseHostTitle"),
      onChooseHost: (serverId) => openImportSession({ serverId }),
    });
  }, [chooseHost, t]);
}
