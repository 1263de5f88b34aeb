/*
 * Works out which ways there are to open a workspace, one of its folders or the file on screen,
 * without opening anything itself. The file's path is settled once and handed to both planners,
 * and their lists are joined with the applications ahead of the forge. Each planner gives an empty
 * list when its conditions are not met, so a caller may get nothing at all.
 */
import type { DesktopOpenInput } from "@/device/desktop-bridge";
import type { DesktopOpenTarget } from "@/device/desktop-open-targets";
import type { ForgeId } from "@/protocol/forge";
import { buildBlobUrl, buildBranchTreeUrl, FORGE_BRAND_LABELS, forgeFromRemoteUrl } from "@/protocol/forge-links";
import { resolveWorkspaceFilePaths, type WorkspaceFilePaths } from "@/session/workspace-file-paths";

export type WorkspaceOpenTarget =
  | ({ source: "desktop"; editorId: string; openInput: DesktopOpenInput } & Pick<
      DesktopOpenTarget,
      "id" | "label" | "icon"
    >)
  | { source: "forge"; forge: ForgeId; id: ForgeId; label: string; url: string };

interface ActiveFile {
  path: string;
  lineStart?: number;
  lineEnd?: number;
}

export interface WorkspaceOpenTargetsInput {
  workspaceDirectory: string;
  desktopTargets: readonly DesktopOpenTarget[];
  canUseDesktopBridge: boolean;
  /** The workspace lies on this machine. */
  isLocalExecution: boolean;
  /** The file of the active tab, at the lines shown. */
  activeFile?: ActiveFile;
  /** The same, where the caller has resolved it already. */
  resolvedActiveFile?: WorkspaceFilePaths | null;
  /** A folder of the workspace to open in its place. */
  directoryPath?: string | null;
  checkoutStatus?: { isGit: boolean; remoteUrl: string | null; currentBranch: string | null };
  /** Better known than by the remote's address. */
  forge?: ForgeId | null;
}

/** What a workspace, one of its folders or the file on screen can be opened in: applications first, then the forge. */
export function planWorkspaceOpenTargets(input: WorkspaceOpenTargetsInput): WorkspaceOpenTarget[] {
  const { activeFile, workspaceDirectory: workspaceRoot } = input;
  const resolved = activeFile && resolveWorkspaceFilePaths({ path: activeFile.path, workspaceRoot });
  // Only undefined means that the caller has resolved nothing. Null is an answer too, that there
  // is no such file, and a plain ?? would replace it with the path resolved here.
  const file = input.resolvedActiveFile === undefined ? resolved : input.resolvedActiveFile;
  return [...planDesktopTargets(input, file), ...planForgeTarget(input, file)];
}

type File = WorkspaceFilePaths | null | undefined;

function planDesktopTargets(input: WorkspaceOpenTargetsInput, file: File): WorkspaceOpenTarget[] {
  const { workspaceDirectory, directoryPath, activeFile } = input;
  if (!input.canUseDesktopBridge || !input.isLocalExecution) return [];
  const directory =
    typeof directoryPath === "string"
      ? resolveWorkspaceFilePaths({ path: directoryPath, workspaceRoot: workspaceDirectory })
      : undefined;
  // Undefined means that no folder was asked for. One that does not resolve, or has no relative
  // path, ends the plan here; a null would otherwise fall back to the whole workspace below.
  if (directory !== undefined && !directory?.relativePath) return [];
  // A line goes along only with a file, and a lineStart of 0 counts as none.
  const place = {
    workspacePath: directory?.absolutePath ?? workspaceDirectory,
    ...(file && { filePath: file.absolutePath, ...(activeFile?.lineStart && { line: activeFile.lineStart }) }),
  };
  return input.desktopTargets.map(({ id, label, icon }) => ({
    source: "desktop",
    id,
    editorId: id,
    label,
    icon,
    openInput: { editorId: id, ...place },
  }));
}

function planForgeTarget(input: WorkspaceOpenTargetsInput, file: File): WorkspaceOpenTarget[] {
  const { checkoutStatus, activeFile } = input;
  if (!checkoutStatus?.isGit) return [];
  const { remoteUrl, currentBranch } = checkoutStatus;
  // The remote's address is consulted only when the caller names no forge.
  const forge = input.forge ?? forgeFromRemoteUrl(remoteUrl);
  if (!forge) return [];
  const branch = { forge, remoteUrl, branch: currentBranch };
  // With a relative path the link leads to the file at its lines, otherwise to the branch.
  const url = file?.relativePath
    ? buildBlobUrl({
        ...branch,
        path: file.relativePath,
        lineStart: activeFile?.lineStart,
        lineEnd: activeFile?.lineEnd,
      })
    : buildBranchTreeUrl(branch);
  // Without an address there is no entry, rather than one that leads nowhere.
  return url ? [{ source: "forge", forge, id: forge, label: FORGE_BRAND_LABELS[forge], url }] : [];
}
