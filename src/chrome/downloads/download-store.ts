import { create } from "zustand";
import { toErrorMessage } from "@/base/error-message";
import { downloadFile } from "@/device/download-file";
import { isWeb } from "@/device/is-web";
import { isWithinReach } from "@/device/is-within-reach";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { i18n } from "@/i18n/i18n";
import { buildDownloadUrl, resolveDaemonDownloadTarget } from "./daemon-download-target";
import { measureDownloadProgress, type DownloadProgress } from "./download-progress";

export interface DownloadRecord {
  id: string;
  serverId: string;
  /** The workspace, by its id or else by its root. */
  scopeId: string;
  fileName: string;
  status: "downloading" | "complete" | "error";
  startedAt: number;
  /** From the first report on that says how much is to come. */
  progress?: DownloadProgress;
  /** Why it failed. */
  message?: string;
}

interface DownloadToken {
  token: string | null;
  fileName: string | null;
  mimeType: string | null;
  error: string | null;
}

export interface DownloadRequest {
  serverId: string;
  scopeId: string;
  fileName: string;
  path: string;
  daemonProfile: HostProfile | undefined;
  requestFileDownloadToken: (path: string) => Promise<DownloadToken>;
}

interface DownloadState {
  /** In the order in which they were started. */
  downloads: ReadonlyMap<string, DownloadRecord>;
  /** The one that the toast shows. */
  activeDownloadId: string | null;
  /** Never fails: what goes wrong is told in the record. */
  startDownload: (request: DownloadRequest) => Promise<void>;
  updateProgress: (id: string, progress: DownloadProgress) => void;
  completeDownload: (id: string) => void;
  failDownload: (id: string, message: string) => void;
  dismissDownload: (id: string) => void;
  dismissAllCompleted: () => void;
}

type Downloads = DownloadState["downloads"];

function generateDownloadId(): string {
  return `${Date.now()}-${Math.random().toString(36).slice(2, 9)}`;
}

function findMostRecentDownloadId(downloads: Downloads): string | null {
  let latest: DownloadRecord | undefined;
  for (const record of downloads.values()) if (!latest || record.startedAt > latest.startedAt) latest = record;
  return latest?.id ?? null;
}

/** An address may hold the token, which opens the file to whoever reads the message. */
function describeFailure(error: unknown): string {
  if (!(error instanceof Error)) return i18n.t("downloads.failed");
  return toErrorMessage(error).replaceAll(/\S*(:\/\/|[?&]token=)\S*/gi, "[address]");
}

async function runDownload(request: DownloadRequest, id: string, store: DownloadState): Promise<void> {
  const answer = await request.requestFileDownloadToken(request.path);
  const { token, mimeType, fileName: ownName } = answer;
  if (answer.error || !token) throw new Error(answer.error || i18n.t("downloads.requestTokenFailed"));
  const { baseUrl, authHeader, authCredentials } = resolveDaemonDownloadTarget(request.daemonProfile);
  // The host may be reached another way now, as through a relay.
  if (!baseUrl || !(await isWithinReach(baseUrl))) throw new Error(i18n.t("downloads.hostUnavailable"));

  const fileName = ownName ?? request.fileName;
  const startedAt = Date.now();
  const file = await downloadFile({
    // A link can carry no header, so there the address has the credentials.
    url: buildDownloadUrl(baseUrl, token, isWeb ? authCredentials : null),
    headers: authHeader ? { Authorization: authHeader } : {},
    fileName,
    onProgress(report) {
      const progress = measureDownloadProgress(report, Date.now() - startedAt);
      if (progress) store.updateProgress(id, progress);
    },
  });
  if (!file) throw new Error(i18n.t("downloads.cancelled"));
  store.completeDownload(id);
  const title = fileName ? i18n.t("downloads.shareFileNamed", { fileName }) : i18n.t("downloads.shareFile");
  await file.share?.({ mimeType, title });
}

export const useDownloadStore = create<DownloadState>()((set, get) => {
  function change(id: string, patch: (record: DownloadRecord) => Partial<DownloadRecord> | null): void {
    set(({ downloads }) => {
      const record = downloads.get(id);
      const changed = record && patch(record);
      return changed ? { downloads: new Map(downloads).set(id, { ...record, ...changed }) } : {};
    });
  }
  function keep(isKept: (record: DownloadRecord) => boolean): void {
    set(({ downloads, activeDownloadId }) => {
      const kept = new Map([...downloads].filter(([, record]) => isKept(record)));
      if (kept.size === downloads.size) return {};
      const isShown = activeDownloadId === null || kept.has(activeDownloadId);
      return { downloads: kept, activeDownloadId: isShown ? activeDownloadId : findMostRecentDownloadId(kept) };
    });
  }
  return {
    downloads: new Map(),
    activeDownloadId: null,
    async startDownload(request) {
      const { serverId, scopeId, fileName } = request;
      const id = generateDownloadId();
      const record: DownloadRecord = {
        id,
        serverId,
        scopeId,
        fileName,
        status: "downloading",
        startedAt: Date.now(),
      };
      set(({ downloads }) => ({ downloads: new Map(downloads).set(id, record), activeDownloadId: id }));
      try {
        await runDownload(request, id, get());
      } catch (error) {
        const message = describeFailure(error);
        if (isWeb) console.warn("[DownloadStore] Download failed:", message);
        get().failDownload(id, message);
      }
    },
    updateProgress: (id, progress) => change(id, ({ status }) => (status === "downloading" ? { progress } : null)),
    completeDownload: (id) => change(id, () => ({ status: "complete" })),
    failDownload: (id, message) => change(id, () => ({ status: "error", message })),
    dismissDownload: (id) => keep((record) => record.id !== id),
    dismissAllCompleted: () => keep(({ status }) => status === "downloading"),
  };
});
