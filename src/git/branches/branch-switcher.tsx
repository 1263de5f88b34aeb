/*
 * Draws the current branch as a toolbar trigger with a tooltip, and keeps the list that it opens
 * beside it. The open state and the anchor live here because both halves need them: the trigger
 * only ever opens, while the list reports each change through setIsOpen.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { GitBranch } from "@/ui/icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { BranchList, type SwitchedCheckout } from "./branch-list";
import { ToolbarLabelSelectTrigger } from "./toolbar-label-select-trigger";

interface Props extends SwitchedCheckout {
  /** Null while no branch is checked out: then nothing is drawn. */
  currentBranchName: string | null;
  /** Where there is no room for the branch's name. */
  hidesLabel?: boolean;
  testID?: string;
}

/** The branch that is checked out, which opens the list of the others. */
export function BranchSwitcher({
  testID = "workspace-header-branch-switcher",
  currentBranchName,
  hidesLabel = false,
  ...checkout
}: Props) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Has to stay below the hooks, which React needs in the same order on every render.
  if (!currentBranchName) return null;
  // React Native may leave out a view that only lays out its children. With collapsable off, the
  // ref keeps a native view for the list to hang on.
  return (
    <View ref={anchor} collapsable={false} style={styles.anchor}>
      <Tooltip delayDuration={300}>
        <TooltipTrigger asChild>
          <ToolbarLabelSelectTrigger
            label={currentBranchName}
            {...(hidesLabel && { icon: GitBranch })}
            open={isOpen}
            aria-label={t("branchSwitcher.currentBranch", { branchName: currentBranchName })}
            testID={testID}
            onPress={() => setIsOpen(true)}
          />
        </TooltipTrigger>
        <TooltipContent side="bottom">{t("branchSwitcher.triggerTooltip")}</TooltipContent>
      </Tooltip>
      <BranchList
        {...checkout}
        currentBranchName={currentBranchName}
        open={isOpen}
        onOpenChange={setIsOpen}
        anchorRef={anchor}
      />
    </View>
  );
}

/**
 * Lets the row become narrower than the branch's name, so that a long one is cut instead of
 * pushing its neighbours away.
 */
const styles = StyleSheet.create({ anchor: { flexDirection: "row", flexShrink: 1, minWidth: 0 } });
