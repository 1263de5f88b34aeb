import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { confirmDialog } from "@/device/confirm-dialog";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { invalidateCheckoutGitQueriesForClient } from "@/replica/server-data/invalidate-checkout";
import { useFetchQuery } from "@/replica/server-data/use-server-data";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import { GitBranch } from "@/ui/icons";
import { useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { switchBranch } from "./switch-branch";
import { ToolbarLabelSelectTrigger } from "./toolbar-label-select-trigger";

interface Props {
  currentBranchName: string | null;
  serverId: string;
  workspaceId: string;
  workspaceDirectory: string;
  isGitCheckout: boolean;
  testID?: string;
}

const MOST_BRANCHES = 200;
const noBranches: { id: string; label: string }[] = [];

/** The branch that is checked out, which opens the list of the others. */
export function BranchSwitcher({ testID = "workspace-header-branch-switcher", ...props }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const queryClient = useQueryClient();
  const { currentBranchName, serverId, workspaceId, workspaceDirectory: cwd, isGitCheckout } = props;
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setIsOpen] = useState(false);
  const { data: branches = noBranches, isLoading } = useFetchQuery({
    queryKey: ["branchSuggestions", serverId, workspaceId],
    enabled: isOpen && isGitCheckout && isConnected && client !== null && cwd !== "",
    dataShape: "value",
    staleTimeMs: 15_000,
    retry: false,
    async queryFn() {
      if (!client) throw new Error(t("common.errors.daemonClientUnavailable"));
      const answer = await client.getBranchSuggestions({ cwd, limit: MOST_BRANCHES });
      if (answer.error) throw new Error(answer.error);
      return answer.branches.map((name) => ({ id: name, label: name }));
    },
  });
  if (!currentBranchName) return null;

  function select(to: string): void {
    if (!client || !cwd || !currentBranchName) return;
    const refresh = () => invalidateCheckoutGitQueriesForClient(queryClient, { serverId, cwd });
    const deps = { client, cwd, refresh, confirm: confirmDialog, toast, t };
    void switchBranch(deps, { from: currentBranchName, to });
  }

  return (
    <View ref={anchor} collapsable={false} style={styles.anchor}>
      <Tooltip delayDuration={300}>
        <TooltipTrigger asChild>
          <ToolbarLabelSelectTrigger
            label={currentBranchName}
            open={isOpen}
            aria-label={t("branchSwitcher.currentBranch", { branchName: currentBranchName })}
            testID={testID}
            onPress={() => setIsOpen(true)}
          />
        </TooltipTrigger>
        <TooltipContent side="bottom">{t("branchSwitcher.triggerTooltip")}</TooltipContent>
      </Tooltip>
      <Combobox
        options={branches}
        value={currentBranchName}
        onSelect={select}
        placeholder={t("branchSwitcher.placeholder")}
        searchPlaceholder={t("branchSwitcher.searchPlaceholder")}
        emptyText={t(isLoading ? "common.states.loading" : "branchSwitcher.empty")}
        title={t("branchSwitcher.title")}
        open={isOpen}
        onOpenChange={setIsOpen}
        anchorRef={anchor}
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
    </View>
  );
}

const styles = StyleSheet.create({ anchor: { flexDirection: "row", flexShrink: 1, minWidth: 0 } });
