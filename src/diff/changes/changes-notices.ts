import type { TFunction } from "i18next";
import { buildForgeSignInCommand, getForgePresentation } from "@/git/forge/forge-presentation";
import type { CheckoutDiffFile } from "@/protocol/checkout-records";
import type { ForgeAuthState, ForgeId } from "@/protocol/forge";
import { parseRemoteUrl } from "@/protocol/forge-links";
import type { CheckoutStatus } from "@/replica/checkout/checkout-status";
import type { WorkingDiffComparison } from "@/replica/checkout/working-diff-comparison";

interface Comparison {
  hideWhitespace: boolean;
  diffMode: WorkingDiffComparison;
  status: CheckoutStatus | null;
}

/** The comparison that has something to show while this one has nothing. */
export function computeChangesEmptyAction({
  hideWhitespace,
  diffMode,
  status,
}: Comparison): WorkingDiffComparison | null {
  if (hideWhitespace || !status?.isGit) return null;
  if (diffMode === "base") return status.isDirty ? "uncommitted" : null;
  return (status.aheadBehind?.ahead ?? 0) > 0 ? "base" : null;
}

interface ForgeAccess {
  forge: ForgeId;
  authState: ForgeAuthState | undefined;
  /** The host knows other forges than the first. */
  hasForgeProviders: boolean;
  remoteUrl: string | null | undefined;
}

/** What a person has to do on the host before it can ask the forge; null when it can, or when that is not known. */
export function buildForgeSetupMessage(
  { forge, authState, hasForgeProviders, remoteUrl }: ForgeAccess,
  t: TFunction,
): string | null {
  if (forge !== "github" && !hasForgeProviders) return null;
  const { brandLabel: brand, signInCli: cli } = getForgePresentation(forge);
  if (authState === "cli_missing") return t("workspace.git.forgeSetup.installCli", { cli, brand });
  if (authState !== "unauthenticated") return null;
  const host = parseRemoteUrl(remoteUrl ?? null)?.host ?? null;
  return t("workspace.git.forgeSetup.signIn", { command: buildForgeSignInCommand(forge, host), brand });
}

export function computeSelectedDiffStat(files: readonly CheckoutDiffFile[]) {
  const sum = (of: "additions" | "deletions") => files.reduce((total, file) => total + file[of], 0);
  return { additions: sum("additions"), deletions: sum("deletions") };
}

/** Between which branches the committed changes lie. */
export function computeCommittedDiffDescription(branchLabel: string, baseLabel: string): string | undefined {
  return branchLabel && baseLabel && branchLabel !== baseLabel ? `${branchLabel} -> ${baseLabel}` : undefined;
}

export interface ChangesFocusRequest {
  path: string;
  /** The greater one is the newer. */
  revision: number;
}

/** The newer one: of a file chosen in this view, and one that the view's owner asks for. */
export function resolveFocusRequest(
  local: ChangesFocusRequest | null,
  external: ChangesFocusRequest | null,
): ChangesFocusRequest | null {
  return local && (!external || local.revision >= external.revision) ? local : external;
}
