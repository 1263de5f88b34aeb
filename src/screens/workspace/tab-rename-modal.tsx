/*
 * Shows the rename dialog for a terminal or agent tab, filled with its current title, and passes
 * the new text to the caller.
 */
import { useTranslation } from "react-i18next";
import { AdaptiveRenameModal } from "@/ui/rename-dialog/adaptive-rename-modal";
import { useOpening } from "@/ui/sheets/use-opening";
import type { RenamingTab } from "@/workspace/actions/rename-tab";

interface Props {
  /** Null: nothing is being renamed. */
  renamingTab: RenamingTab | null;
  onClose: () => void;
  onSubmit: (text: string) => Promise<void>;
}

export function WorkspaceTabRenameModal({ renamingTab, onClose, onSubmit }: Props) {
  const { t } = useTranslation();
  // The texts come from shown and not from the prop, while visible alone tells the dialog whether
  // to be open. The hook must stay above the early return.
  const { shown, visible } = useOpening(renamingTab);
  if (!shown) return null;
  const { kind, id, currentTitle } = shown;
  return (
    <AdaptiveRenameModal
      visible={visible}
      title={t(kind === "terminal" ? "workspace.tabs.menu.renameTerminal" : "workspace.tabs.menu.renameAgent")}
      initialValue={currentTitle}
      submitLabel={t("workspace.tabs.menu.rename")}
      maxLength={200}
      testID={`workspace-tab-rename-modal-${kind}-${id}`}
      onClose={onClose}
      onSubmit={onSubmit}
    />
  );
}
