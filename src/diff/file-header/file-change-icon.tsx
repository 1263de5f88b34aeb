/*
 * Shows how a file changed as a small coloured icon whose translated label screen readers can
 * read. The kind of change picks icon, colour and label together from one table, so the three
 * cannot disagree.
 */
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { DIFF_FILE_HEADER_ICON_SIZE, type diffFileChangeKind } from "@/ui/diff-stat/diff-file-header";
import { SquareDot, SquareMinus, SquarePlus } from "@/ui/icons";
import { ThemedIcon, type IconColor } from "@/ui/themed-icon";

type FileChange = ReturnType<typeof diffFileChangeKind>;

const success: IconColor = (colors) => colors.statusSuccess;
const danger: IconColor = (colors) => colors.statusDanger;
const warning: IconColor = (colors) => colors.statusWarning;

/**
 * Lookups here have no fallback, so the keys must cover each kind that `diffFileChangeKind` can
 * return. `as const` keeps the labels literal rather than widening them to plain strings.
 */
const looks = {
  added: { icon: SquarePlus, color: success, label: "workspace.git.diff.newFile" },
  deleted: { icon: SquareMinus, color: danger, label: "workspace.git.diff.deletedFile" },
  modified: { icon: SquareDot, color: warning, label: "workspace.git.diff.modifiedFile" },
} as const;

export function FileChangeIcon({ change }: { change: FileChange }) {
  const { t } = useTranslation();
  const { icon, color, label } = looks[change];
  return (
    <View role="img" aria-label={t(label)}>
      <ThemedIcon icon={icon} size={DIFF_FILE_HEADER_ICON_SIZE} color={color} />
    </View>
  );
}
