import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { BranchSwitcher } from "../branches/branch-switcher";
import { GitActionsSplitButton } from "./git-actions-split-button";
import { useGitActions } from "./use-git-actions";

interface Props {
  serverId: string;
  workspaceId: string;
  cwd: string;
  /** Null while no branch is checked out. */
  currentBranchName: string | null;
}

/** For a workspace's header: its branch, and what can be done with that next. */
export function WorkspaceGitActions({ serverId, workspaceId, cwd, currentBranchName }: Props) {
  const { gitActions, isGit } = useGitActions({ serverId, cwd });
  return (
    <>
      <View style={styles.branch}>
        <BranchSwitcher
          serverId={serverId}
          workspaceId={workspaceId}
          workspaceDirectory={cwd}
          currentBranchName={currentBranchName}
          isGitCheckout={isGit}
        />
      </View>
      <GitActionsSplitButton gitActions={gitActions} />
    </>
  );
}

/** Where room is short, the workspace's own name needs it more. */
const styles = StyleSheet.create({
  branch: { display: { xs: "none", lg: "flex" }, flexDirection: "row", maxWidth: 200 },
});
