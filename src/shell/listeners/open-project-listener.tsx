import { useEffect, useEffectEvent, useRef, useState } from "react";
import { isRecord } from "@/base/is-record";
import { getDesktopHost } from "@/device/desktop-bridge";
import { followDesktopEvent } from "@/device/desktop-events";
import { useOpenProject } from "@/host-runtime/projects/use-open-project";
import { useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useHostRegistryLoaded } from "@/host-runtime/use-hosts";
import { useHostChooser } from "@/screens/hosts/use-host-chooser";
import { useSessionStore } from "@/session/use-session-store";
import { useStoreReady } from "../start-up/bootstrap-provider";

interface OpenProjectRequest {
  id: number;
  serverId: string;
  path: string;
}

let lastRequestId = 0;

/** Adds the folders that the desktop shell is asked to open to the projects of a host. */
export function OpenProjectListener() {
  const chooseHost = useHostChooser();
  const isRegistryLoaded = useHostRegistryLoaded();
  // While the shell's own daemon starts for the first time, it is not among the hosts yet.
  const canChoose = useStoreReady() && isRegistryLoaded;
  const deferredPath = useRef("");
  const [pending, setPending] = useState<OpenProjectRequest | null>(null);

  const request = useEffectEvent((given: unknown) => {
    const path = typeof given === "string" ? given.trim() : "";
    if (!path) return;
    deferredPath.current = canChoose ? "" : path;
    if (!canChoose) return;
    chooseHost({
      title: "Choose host",
      onChooseHost: (serverId) => setPending({ id: ++lastRequestId, serverId, path }),
    });
  });

  useEffect(() => {
    if (canChoose) request(deferredPath.current);
  }, [canChoose]);

  useEffect(() => {
    // The shell hands it out once, so the answer counts whenever it comes.
    getDesktopHost()
      ?.getPendingOpenProject?.()
      .then(
        (path) => request(path),
        () => {}, // an older shell
      );
    return followDesktopEvent("open-project", (event) => request(isRecord(event) ? event["path"] : undefined));
  }, []);

  if (!pending) return null;
  // By then another folder may wait for its host.
  const settle = () => setPending((current) => (current === pending ? null : current));
  return <ProjectOpening key={pending.id} {...pending} onSettled={settle} />;
}

/** Waits until the host is there and has said what it can do: asked before that, it could only refuse. */
function ProjectOpening({ serverId, path, onSettled }: OpenProjectRequest & { onSettled: () => void }) {
  const openProject = useOpenProject(serverId);
  const hasServerInfo = useSessionStore(({ sessions }) => Boolean(sessions.get(serverId)?.serverInfo));
  const isReady = useHostRuntimeIsConnected(serverId) && hasServerInfo;
  const isAsked = useRef(false);

  const open = useEffectEvent(async () => {
    if (isAsked.current) return;
    isAsked.current = true;
    try {
      const result = await openProject(path);
      if (!result.ok) console.warn("[OpenProjectListener] The host did not add the project", result.error);
    } catch (error) {
      console.warn("[OpenProjectListener] The host did not add the project", error);
    }
    onSettled();
  });
  useEffect(() => {
    if (isReady) void open();
  }, [isReady]);
  return null;
}
