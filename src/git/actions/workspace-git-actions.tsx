/*
 * Draws a workspace's git controls in one of three widths. The actions are fetched once, at the
 * top, and passed to whichever form is drawn. With labels or icons a branch switcher stands beside
 * the split button. In the menu form the branch becomes a row above the actions, and choosing it
 * opens the branch list, which is mounted next to the menu and not inside it.
 */
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { GitBranch } from "@/ui/icons";
import { DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { BranchList } from "../branches/branch-list";
import { BranchSwitcher } from "../branches/branch-switcher";
import { GitActionsSplitButton } from "./git-actions-split-button";
import type { GitActions } from "./git-action-model";
import { useGitActions } from "./use-git-actions";

interface Props {
  serverId: string;
  cwd: string;
  /** Null while no branch is checked out. */
  currentBranchName: string | null;
  /** From the widest to the narrowest: with names, with icons alone, or all of it behind one button. */
  form: "labels" | "icons" | "menu";
}

/** For a workspace's header: its branch, and what can be done with that next. */
export function WorkspaceGitActions({ cwd, form, ...place }: Props) {
  const { gitActions, isGit } = useGitActions({ serverId: place.serverId, cwd });
  // `place` carries the server and the current branch; the switcher and `GitMenu` both take this
  // object whole.
  const checkout = { ...place, workspaceDirectory: cwd, isGitCheckout: isGit };
  if (form === "menu") return <GitMenu gitActions={gitActions} {...checkout} />;
  return (
    <>
      <View style={styles.branch}>
        <BranchSwitcher {...checkout} hidesLabel={form === "icons"} />
      </View>
      <GitActionsSplitButton gitActions={gitActions} hidesLabel={form === "icons"} />
    </>
  );
}

/**
 * Taken from the switcher's own props, so that a change there reaches the menu form as well.
 */
type MenuProps = { gitActions: GitActions } & Parameters<typeof BranchSwitcher>[0];

/** All of it behind one button, where room is short. */
function GitMenu({ gitActions, currentBranchName, ...checkout }: MenuProps) {
  const { t } = useTranslation();
  // The branch list is anchored to this view, which is there whether the menu is open or not.
  // `collapsable={false}` keeps React Native from flattening the view away, as it may with one
  // that draws nothing itself.
  const anchor = useRef<HostInstance>(null);
  // Held outside the menu's content, so the choice survives when the menu closes and its rows
  // unmount.
  const [isChoosing, setIsChoosing] = useState(false);
  // Without a current branch both the header row and the branch list are left out, and the menu
  // holds just the actions.
  return (
    <View ref={anchor} collapsable={false}>
      <GitActionsSplitButton
        gitActions={gitActions}
        menuOnly
        menuHeader={
          currentBranchName && (
            <DropdownMenuItem
              leading={<ThemedIcon icon={GitBranch} size={16} color={foregroundMuted} />}
              description={currentBranchName}
              testID="changes-menu-switch-branch"
              onSelect={() => setIsChoosing(true)}
            >
              {t("branchSwitcher.title")}
            </DropdownMenuItem>
          )
        }
      />
      {currentBranchName && (
        <BranchList
          {...checkout}
          currentBranchName={currentBranchName}
          open={isChoosing}
          onOpenChange={setIsChoosing}
          anchorRef={anchor}
        />
      )}
    </View>
  );
}

/**
 * `flexShrink` and `minWidth: 0` let a long branch name give way to the actions, and 200 is the
 * most it may take.
 */
const styles = StyleSheet.create({ branch: { flexDirection: "row", flexShrink: 1, minWidth: 0, maxWidth: 200 } });
