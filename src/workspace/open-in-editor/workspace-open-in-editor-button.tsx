/*
 * Shows a split button whose face opens the workspace or file in the current target, while its
 * menu changes which target that is. The entries come from useOpenTargets, the stored preference
 * picks one of them, and a single mutation runs its open function. Choosing in the menu opens
 * nothing; it takes a press on the face afterwards.
 */
import { useMutation } from "@tanstack/react-query";
import { useTranslation } from "react-i18next";
import { toErrorMessage } from "@/base/error-message";
import { isAbsolutePath } from "@/base/absolute-path";
import { isWeb } from "@/device/platform";
import { resolvePreferredEditorId } from "@/panels/open-targets/preferred-editor-store";
import { usePreferredEditor } from "@/panels/open-targets/use-preferred-editor";
import type { WorkspaceFileLocation } from "@/session/workspace-tabs/workspace-file-location";
import { DropdownMenuContent, DropdownMenuItem } from "@/ui/menu/dropdown-menu";
import { SplitButton, SplitButtonFace, SplitButtonMenu } from "@/ui/menu/split-button";
import { useToast } from "@/ui/overlays/toast";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { useOpenTargets } from "./use-open-targets";

interface Props {
  serverId: string;
  cwd: string;
  /** What the tab in use shows, if that is a file. */
  activeFile: WorkspaceFileLocation | null;
}

/** Opens the workspace, or the file in use, in the person's own editor or on its forge. */
export function WorkspaceOpenInEditorButton(props: Props) {
  // Tested out here so that none of the hooks and queries inside run where the button has no use.
  // A failed test gives false, which React draws as nothing.
  return isWeb && isAbsolutePath(props.cwd.trim()) && <OpenInEditor {...props} />;
}

function OpenInEditor(props: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const { entries, fileName } = useOpenTargets(props);
  const { preferredEditorId, updatePreferredEditor } = usePreferredEditor();
  // The function to run is passed as the mutation's variable, so one mutation serves whichever
  // target is current. While it is pending the face is disabled, which keeps a second press from
  // opening twice. The || also covers an error whose message is empty.
  const opening = useMutation({
    mutationFn: (open: () => Promise<void>) => open(),
    onError: (error) => toast.error(toErrorMessage(error) || t("workspace.git.openInEditor.failedOpen")),
  });
  // The stored id may belong to a target that is not on offer now, so it is resolved against the
  // ids at hand.
  const currentId = resolvePreferredEditorId(
    entries.map(({ id }) => id),
    preferredEditorId,
  );
  const current = entries.find(({ id }) => id === currentId);
  // With no entries there is nothing to open, and the button disappears.
  if (!current) return null;
  const target = current.label;
  const label = fileName
    ? t("workspace.git.openInEditor.openFileIn", { fileName, target })
    : t("workspace.git.openInEditor.openIn", { target });
  // The menu needs at least two entries to be worth showing. It marks currentId and not the stored
  // preference, so the mark agrees with what the face opens.
  return (
    <SplitButton>
      <Tooltip>
        <TooltipTrigger asChild>
          <SplitButtonFace
            label={label}
            isBusy={opening.isPending}
            disabled={opening.isPending}
            testID="workspace-open-in-editor-primary"
            onPress={() => opening.mutate(current.open)}
          >
            {current.icon}
          </SplitButtonFace>
        </TooltipTrigger>
        <TooltipContent side="bottom">{label}</TooltipContent>
      </Tooltip>
      {entries.length > 1 && (
        <SplitButtonMenu label={t("workspace.git.openInEditor.chooseEditor")} testID="workspace-open-in-editor-caret">
          <DropdownMenuContent align="end" minWidth={148} maxWidth={176} testID="workspace-open-in-editor-menu">
            {entries.map((entry) => (
              <DropdownMenuItem
                key={entry.id}
                testID={`workspace-open-in-editor-item-${entry.id}`}
                leading={entry.icon}
                selected={entry.id === currentId}
                // The choice holds for now, even where it cannot be kept.
                onSelect={() => void updatePreferredEditor(entry.id).catch(() => {})}
              >
                {entry.label}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </SplitButtonMenu>
      )}
    </SplitButton>
  );
}
