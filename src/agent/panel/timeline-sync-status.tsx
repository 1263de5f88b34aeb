import { useTranslation } from "react-i18next";
import { useUnistyles } from "react-native-unistyles";
import { AfterAMoment } from "@/ui/after-a-moment";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import type { ToastRecord } from "@/ui/overlays/toast-host";
import { ToastViewport } from "@/ui/overlays/toast-viewport";
import type { AgentScreenSync } from "./agent-screen-state";

interface Props {
  sync: AgentScreenSync;
  /** The panel's own message, which is shown first. */
  toast: ToastRecord | null;
  onDismiss: (id: number) => void;
}

const ids = { reconnecting: 1, updating: 2 };
const stay = () => {};

/** Says over a conversation that what is shown may not be all, for as long as that is so. */
export function TimelineSyncStatus({ sync, toast, onDismiss }: Props) {
  const { t } = useTranslation();
  const { theme } = useUnistyles();
  if (toast || (sync !== "reconnecting" && sync !== "updating"))
    return <ToastViewport toast={toast} onDismiss={onDismiss} placement="panel" />;
  const text = t(`agentPanel.states.${sync}`);
  const notice: ToastRecord = {
    id: ids[sync],
    content: text,
    nativeMessage: text,
    icon: <LoadingSpinner color={theme.colors.foreground} />,
    variant: "default",
    durationMs: null,
    testID: `agent-${sync}-toast`,
  };
  return (
    <AfterAMoment key={sync}>
      <ToastViewport toast={notice} onDismiss={stay} placement="panel" />
    </AfterAMoment>
  );
}
