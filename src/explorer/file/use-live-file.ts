import { useEffect, useMemo, useState, useSyncExternalStore } from "react";
import type { DaemonClient } from "@/client/daemon-client";
import type { FileReadResult } from "@/client/files/explorer-file";
import { SOURCE_PRESENTATION_BUDGETS, sourcePlatform } from "../previews/source-presentation";
import { LiveFileModel, type FileReadTarget, type LiveFileSession, type LiveFileSnapshot } from "./live-file-model";

/** Never larger than what can be shown. */
export function readFileToShow(client: DaemonClient, { cwd, path }: FileReadTarget): Promise<FileReadResult> {
  return client.readFile(cwd, path, undefined, SOURCE_PRESENTATION_BUDGETS[sourcePlatform].plain);
}

function createSession(client: DaemonClient): LiveFileSession {
  return {
    async subscribe(target, onVersion) {
      const { initial, unsubscribe } = await client.subscribeFile(target, onVersion);
      // What fails here has ended the connection.
      return { initial, unsubscribe: () => void unsubscribe().catch(() => {}) };
    },
    read: (target) => readFileToShow(client, target),
  };
}

/** A file is read and followed only while its path is known and it is on screen. */
export function isFileQueryEnabled({
  hasReadTarget,
  isTabActive,
  isAppVisible,
}: {
  hasReadTarget: boolean;
  isTabActive: boolean;
  isAppVisible: boolean;
}): boolean {
  return hasReadTarget && isTabActive && isAppVisible;
}

interface LiveFile {
  model: LiveFileModel;
  snapshot: LiveFileSnapshot;
  /** The person has asked for it again. */
  isRetrying: boolean;
  refresh: () => void;
}

/** Follows a file while `enabled`. The parts of its target make it another one, not the record. */
export function useLiveFile({
  client,
  cwd,
  path,
  enabled,
  liveUpdates,
}: {
  client: DaemonClient | null;
  cwd: string | null;
  path: string | null;
  enabled: boolean;
  liveUpdates: boolean;
}): LiveFile {
  const [model] = useState(() => new LiveFileModel());
  const session = useMemo(() => client && createSession(client), [client]);
  useEffect(() => {
    if (!enabled || !session || !cwd || !path) return;
    model.open({ session, target: { cwd, path }, liveUpdates });
    return () => model.close();
  }, [model, session, cwd, path, enabled, liveUpdates]);
  const snapshot = useSyncExternalStore(model.subscribe, model.getSnapshot);
  const { read } = snapshot;
  const isRetrying = read.status === "pending" && read.requested;
  return { model, snapshot, isRetrying, refresh: model.refresh };
}
