/*
 * Loads a checkout's branches while the list is open and shows them in a searchable combobox. The
 * query's names become options, and a choice goes to switchBranch together with the host client,
 * the dialog, the toasts and a way to refresh. The parent holds the open state, the anchor and the
 * current branch, which serves both as the marked option and as the branch to leave.
 */
import { useQueryClient } from "@tanstack/react-query";
import type { RefObject } from "react";
import { useTranslation } from "react-i18next";
import type { HostInstance } from "react-native";
import { confirmDialog } from "@/device/confirm-dialog";
import { useHostQuery } from "@/host-runtime/use-host-query";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { branchSuggestionsQuery } from "@/replica/checkout/branch-suggestions";
import { invalidateCheckoutGitQueriesForClient } from "@/replica/server-data/invalidate-checkout";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { GitBranch } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { switchBranch } from "./switch-branch";

export interface SwitchedCheckout {
  serverId: string;
  workspaceDirectory: string;
  isGitCheckout: boolean;
}

interface Props extends SwitchedCheckout {
  currentBranchName: string;
  open: boolean;
  onOpenChange: (open: boolean) => void;
  anchorRef: RefObject<HostInstance | null>;
}

const MOST_BRANCHES = 200;
/**
 * One shared array, so that the options keep their identity while there is no data. A literal in
 * the default would be a new array on each render.
 */
const noBranches: { id: string; label: string }[] = [];
/**
 * The name is both id and label, so what the combobox hands to select is the branch name itself.
 */
const toOptions = ({ branches }: { branches: string[] }) => branches.map((name) => ({ id: name, label: name }));

/** The branches of a checkout. Choosing one checks it out. */
export function BranchList({ open, onOpenChange, anchorRef, currentBranchName, ...checkout }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const queryClient = useQueryClient();
  const { serverId, workspaceDirectory: cwd, isGitCheckout } = checkout;
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  // Nothing is asked while the list is closed, outside Git or without a directory. These settings
  // follow the spread and so win over the query's own.
  const { data: branches = noBranches, isLoading } = useHostQuery(serverId, {
    ...branchSuggestionsQuery({ serverId, cwd, limit: MOST_BRANCHES }),
    enabled: open && isGitCheckout && cwd !== "",
    retry: false,
    select: toOptions,
  });

  function select(to: string): void {
    if (!client || !cwd) return;
    const refresh = () => invalidateCheckoutGitQueriesForClient(queryClient, { serverId, cwd });
    const deps = { client, cwd, refresh, confirm: confirmDialog, toast, t };
    // Nobody waits for this promise: switchBranch shows a failed switch as a toast itself, and
    // returns at once if the current branch is chosen.
    void switchBranch(deps, { from: currentBranchName, to });
  }

  // A lost connection goes before both of these, so that an unreachable host does not look like a
  // checkout without branches.
  const nothing = isLoading ? "common.states.loading" : "branchSwitcher.empty";
  return (
    <Combobox
      options={branches}
      value={currentBranchName}
      onSelect={select}
      placeholder={t("branchSwitcher.placeholder")}
      searchPlaceholder={t("branchSwitcher.searchPlaceholder")}
      emptyText={t(isConnected ? nothing : "sidebar.workspace.toasts.hostDisconnected")}
      title={t("branchSwitcher.title")}
      open={open}
      onOpenChange={onOpenChange}
      anchorRef={anchorRef}
      desktopPlacement="bottom-start"
      desktopMinWidth={280}
      renderOption={({ option, selected, active, onPress }) => (
        <ComboboxItem
          label={option.label}
          selected={selected}
          active={active}
          onPress={onPress}
          leadingSlot={<ThemedIcon icon={GitBranch} size={14} color={foregroundMuted} />}
        />
      )}
    />
  );
}
