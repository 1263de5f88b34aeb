/*
 * Stands in the tree's place after a failed listing, with the error's text and up to two ways out.
 * Back is offered only while an entry is selected: it drops the selection and goes to the folder
 * the explorer state remembers. Retry lists the root and leaves the current path as it is.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { FileExplorerActions } from "@/panels/workspace-files/file-explorer-actions";
import type { ExplorerState } from "@/session/explorer-state";
import { Button } from "@/ui/controls/button";
import { ExplorerNotice } from "./explorer-notice";
import { useExplorerState, type ExplorerStatePlace } from "./use-explorer-state";

/**
 * The newest step of the history wins, then the last visited path, then the current one. The
 * closing `||` also turns an empty path into the root, which `??` would let through.
 */
const getErrorRecoveryPath = ({ history, lastVisitedPath, currentPath }: ExplorerState) =>
  (history.at(-1) ?? lastVisitedPath ?? currentPath) || ".";

interface Props {
  place: ExplorerStatePlace;
  error: string;
  actions: FileExplorerActions;
}

/** Why there is no tree, and the ways back to it. */
export function ExplorerError({ place, error, actions }: Props) {
  const { t } = useTranslation();
  const hasSelection = useExplorerState(place, (state) => state.selectedEntryPath !== null);
  const recoveryPath = useExplorerState(place, getErrorRecoveryPath);
  // Neither button records history, so going back does not itself become a step to go back to.
  const list = (path: string, isGoing: boolean) =>
    void actions.requestDirectoryListing(path, { recordHistory: false, setCurrentPath: isGoing });
  return (
    <ExplorerNotice text={error} isBad>
      <View style={styles.actions}>
        {hasSelection && (
          <Button
            size="sm"
            variant="ghost"
            onPress={() => {
              actions.selectExplorerEntry(null);
              list(recoveryPath, true);
            }}
          >
            {t("workspace.fileExplorer.actions.back")}
          </Button>
        )}
        <Button size="sm" variant="outline" onPress={() => list(".", false)}>
          {t("workspace.fileExplorer.actions.retry")}
        </Button>
      </View>
    </ExplorerNotice>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({ actions: { flexDirection: "row", gap: spacing[2] } }));
