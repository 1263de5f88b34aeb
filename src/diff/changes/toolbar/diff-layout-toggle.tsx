/*
 * Draws one icon button for switching between the unified and the split diff; it holds no state,
 * so icon and label change only when the parent passes another layout after `onToggle`.
 */
import { useTranslation } from "react-i18next";
import { IconButton } from "@/ui/controls/icon-button";
import { Columns2, TextAlignJustify } from "@/ui/icons";
import type { DiffLayout } from "../../model/diff-look";

interface Props {
  layout: DiffLayout;
  isMobile: boolean;
  testID?: string;
  onToggle: () => void;
}

/** Shows the layout that it leads to. */
export function DiffLayoutToggle({ layout, isMobile, testID = "changes-toggle-layout", onToggle }: Props) {
  const { t } = useTranslation();
  const isUnified = layout === "unified";
  return (
    <IconButton
      size="small"
      compact={isMobile}
      icon={isUnified ? Columns2 : TextAlignJustify}
      label={t(isUnified ? "workspace.git.diff.switchToSplit" : "workspace.git.diff.switchToUnified")}
      testID={testID}
      onPress={onToggle}
    />
  );
}
