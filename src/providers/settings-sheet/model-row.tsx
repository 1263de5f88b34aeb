/*
 * Draws one model as a slice of a card: its label, its id where that differs, a description if
 * there is one, and a remove button when a handler is given. The rows have no common wrapper, so
 * each one draws the side and top borders itself, and the first and last add the rounded corners
 * and the closing bottom edge. Every text is held to one line because the list gives its rows a
 * fixed height.
 */
import { memo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CODE_SURFACE_DATASET } from "@/ui/controls/code-surface-dataset";
import { IconButton } from "@/ui/controls/icon-button";
import { Trash2 } from "@/ui/icons";
import { ThemedIcon } from "@/ui/themed-icon";
import type { ShownModel } from "./model-lines";

interface Props {
  model: ShownModel;
  /** Its place in the card that the rows make up. */
  isFirst: boolean;
  isLast: boolean;
  /**
   * True only while this very model is being removed; it disables the button of this row and
   * leaves the others usable.
   */
  isBusy: boolean;
  /** Only for what the person has added. */
  onRemove?: (id: string) => Promise<void>;
}

/**
 * Props are compared shallowly, so a row is skipped only while its model and its handler are the
 * same objects as before.
 */
export const ModelRow = memo(function ModelRow({ model, isFirst, isLast, isBusy, onRemove }: Props) {
  const { t } = useTranslation();
  const { id, label, description } = model;
  // A model "four" with the label "four" shows that text once, and its description can then take
  // the second line of a compact window.
  return (
    <View style={[styles.row, isFirst && styles.first, isLast && styles.last]}>
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.label}>
          {label}
        </Text>
        {id !== label && (
          <Text numberOfLines={1} selectable dataSet={CODE_SURFACE_DATASET} style={styles.id}>
            {id}
          </Text>
        )}
        {description ? (
          <Text numberOfLines={1} style={[styles.description, id !== label && styles.afterId]}>
            {description}
          </Text>
        ) : null}
      </View>
      {onRemove && (
        <IconButton
          icon={RemoveGlyph}
          label={t("settings.providers.models.removeModel", { id })}
          size="small"
          hitSlop={8}
          disabled={isBusy}
          onPress={() => void onRemove(id)}
        />
      )}
    </View>
  );
});

/**
 * Stays at module level so that its identity is the same at each render of a row.
 */
const RemoveGlyph = ({ size }: { size: number }) => (
  <ThemedIcon icon={Trash2} size={size} color={({ destructive }) => destructive} />
);

/**
 * On one line the description gives way first: with shrink factors of 1000 against 1 and 1, and
 * equal natural widths, it takes about 99.8 of 100 missing pixels.
 */
const styles = StyleSheet.create(({ colors, spacing, text, fontFamily, borderRadius, borderWidth }) => ({
  row: {
    flex: 1,
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[3],
    paddingHorizontal: spacing[4],
    backgroundColor: colors.surface1,
    borderColor: colors.border,
    borderLeftWidth: borderWidth[1],
    borderRightWidth: borderWidth[1],
    borderTopWidth: borderWidth[1],
  },
  first: { borderTopLeftRadius: borderRadius.lg, borderTopRightRadius: borderRadius.lg },
  last: {
    borderBottomWidth: borderWidth[1],
    borderBottomLeftRadius: borderRadius.lg,
    borderBottomRightRadius: borderRadius.lg,
  },
  texts: {
    flex: 1,
    minWidth: 0,
    flexDirection: { xs: "column", md: "row" },
    alignItems: { xs: "stretch", md: "center" },
    columnGap: spacing[3],
  },
  label: { ...text.body, color: colors.foreground, flexShrink: 1 },
  id: { ...text.code, fontFamily: fontFamily.mono, color: colors.foregroundMuted, flexShrink: 1 },
  description: { ...text.caption, color: colors.foregroundMuted, flexShrink: 1000, minWidth: 0 },
  /** In a compact window the id has the second line for itself. */
  afterId: { display: { xs: "none", md: "flex" } },
}));
