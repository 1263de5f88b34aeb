import { useEffect } from "react";
import { hostPorts } from "@/host-runtime/session/host-ports";
import { useToast } from "@/ui/overlays/toast";
import { settingsNotice } from "@/ui/settings/unsaved-settings";

/** Shows what goes wrong out of sight: what hosts report by themselves, and settings that could not be stored. */
export function ErrorNotices() {
  const { error } = useToast();
  useEffect(() => hostPorts.showError.connect(error), [error]);
  useEffect(() => settingsNotice.connect(error), [error]);
  return null;
}
