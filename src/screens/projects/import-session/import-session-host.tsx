import { Suspense } from "react";
import { useHostRuntimeClient, useHostRuntimeConnectionStatus } from "@/host-runtime/use-host-runtime";
import { useSessionStore } from "@/session/use-session-store";
import { lazySheet } from "@/ui/sheets/lazy-sheet";
import { useOpening } from "@/ui/sheets/use-opening";
import { closeImportSession, useImportSessionStore, type ImportSessionRequest } from "./import-session-store";
import { useNavigateToImportedAgent } from "./use-navigate-to-imported-agent";

const { Sheet: ImportSessionSheet } = lazySheet(() => import("./import-session-sheet"));

/** Mounted once; the store opens it. */
export function ImportSessionHost() {
  const { request } = useImportSessionStore();
  const { shown, visible } = useOpening(request);
  if (!shown) return null;
  const { serverId, workspace } = shown;
  // Another host or workspace begins afresh. The same one still shows what became of its last import.
  const key = JSON.stringify([serverId, workspace?.workspaceId]);
  return <RequestedSheet key={key} request={shown} visible={visible} />;
}

interface Props {
  request: ImportSessionRequest;
  visible: boolean;
}

function RequestedSheet({ request, visible }: Props) {
  const { serverId, workspace } = request;
  const client = useHostRuntimeClient(serverId);
  // Until the host has said what it can do, it would pass for one that is too old.
  const hasSaidWhatItCan = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  // What it was never asked for would seem to be loading for ever.
  const status = useHostRuntimeConnectionStatus(serverId);
  const isAway = status === "offline" || status === "error";
  const goToAgent = useNavigateToImportedAgent(serverId);
  return (
    <Suspense>
      <ImportSessionSheet
        visible={visible}
        onClose={() => closeImportSession(request)}
        client={hasSaidWhatItCan && !isAway ? client : null}
        serverId={serverId}
        cwd={workspace?.cwd}
        workspaceId={workspace?.workspaceId}
        onImportedAgent={workspace?.onImportedAgent}
        onImported={(agent) => void goToAgent(agent)}
      />
    </Suspense>
  );
}
