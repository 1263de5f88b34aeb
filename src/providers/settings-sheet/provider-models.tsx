/*
 * Turns a provider's settings and a search query into a list of model rows, or into a notice that
 * says why there is none. The order of the checks matters: lines to show, models that the search
 * left out, loading, nothing found, and last an error with a retry button. An error is therefore
 * shown only while there are no models at all. The list does not measure its lines: two computed
 * heights are both set on the line wrappers and told to the list, and the two uses must agree.
 */
import { useMemo } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { TriangleAlert } from "@/ui/icons";
import { useScrollKit } from "@/ui/sheets/scroll-kit";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { buildModelLines, type ListLine } from "./model-lines";
import { InstallLink } from "./install-link";
import { ModelRow } from "./model-row";
import type { ProviderSettings } from "./use-provider-settings";

interface Props {
  settings: ProviderSettings;
  /**
   * A blank one filters nothing.
   */
  query: string;
}

/** The models of a provider, or why there are none. */
export function ProviderModels({ settings, query }: Props) {
  const { t } = useTranslation();
  const { discovered, custom, isLoading, isRefreshing, error, isMissing, refreshModels } = settings;
  const lines = useMemo(() => buildModelLines({ discovered, custom, query }), [discovered, custom, query]);
  // A section without matches yields no heading either, so one line or more means that there is a
  // model to show. This comes before the loading and error checks, so known models stay in view
  // while the host looks again or has failed.
  if (lines.length > 0) return <ModelList lines={lines} settings={settings} />;
  // Without a query every model makes a line, itself or as its custom twin, so models without
  // lines mean that the search has left them all out.
  if (discovered.length + custom.length > 0) return <Notice text={t("settings.providers.models.noSearchMatches")} />;
  if (isLoading)
    return (
      <View style={styles.notice}>
        <LoadingSpinner />
        <Text style={styles.muted}>{t("settings.providers.models.loading")}</Text>
      </View>
    );
  // The error is set only for the statuses "error" and "unavailable"; whatever else is not loading
  // ends here.
  if (!error) return <Notice text={t("settings.providers.models.noneDetected")} />;
  // The install link comes only with the status "unavailable"; with "error" there is the retry
  // button alone.
  return (
    <View style={styles.notice}>
      <ThemedIcon icon={TriangleAlert} size={20} color={foregroundMuted} />
      <Text accessibilityRole="alert" selectable style={styles.error}>
        {error}
      </Text>
      {isMissing && <InstallLink provider={settings.provider} name={settings.title} />}
      <Button variant="default" size="sm" disabled={isRefreshing} onPress={() => void refreshModels()}>
        {t(`settings.providers.models.${isRefreshing ? "retrying" : "retry"}`)}
      </Button>
    </View>
  );
}

const Notice = ({ text }: { text: string }) => (
  <View style={styles.notice}>
    <Text style={styles.muted}>{text}</Text>
  </View>
);

/** Draws only what is near the screen: some providers have hundreds of models. */
function ModelList({ lines, settings }: { lines: readonly ListLine[]; settings: ProviderSettings }) {
  const { t } = useTranslation();
  // The heights are computed from the theme's line heights, so they are needed here as numbers and
  // not just in the stylesheet.
  const { text, spacing } = useUnistyles().theme;
  const { FlatList } = useScrollKit();
  // Compact windows have a second line: names that long and alike can't be told apart in half of one.
  const secondLine = useIsCompactFormFactor() ? text.code.lineHeight : 0;
  // At least 44, or more if the text needs it. With a body line of 22, a code line of 18 and a
  // spacing of 16, a compact row gets 56; without the second line the sum is 38, so 44 holds.
  const height = Math.max(44, text.body.lineHeight + secondLine + spacing[4]);
  // Other headings keep a distance to the card above them.
  const firstHeight = text.caption.lineHeight + spacing[2];
  const { removingId, removeModel } = settings;
  // Offsets are computed, not measured: with a first height of 24 and a height of 44, the line at
  // index 3 starts at 24 + 44 × 2 = 112. This holds because every line but the first, a second
  // heading included, has the same height. The id being removed is no part of the lines, so it is
  // passed as extra data to have the rows drawn anew when it changes.
  return (
    <FlatList
      testID="provider-models"
      data={lines}
      extraData={removingId}
      keyExtractor={({ key }) => key}
      getItemLayout={(_, index) => ({
        index,
        length: index === 0 ? firstHeight : height,
        offset: index === 0 ? 0 : firstHeight + height * (index - 1),
      })}
      initialNumToRender={16}
      windowSize={5}
      keyboardShouldPersistTaps="handled"
      style={styles.list}
      renderItem={({ item, index }) => (
        <View style={inlineDynamicStyle({ height: index === 0 ? firstHeight : height })}>
          {item.kind === "heading" ? (
            <View style={styles.heading}>
              <Text role="heading" style={styles.muted}>
                {t(`settings.providers.models.${item.section}`)}
              </Text>
              <Text style={styles.muted}>{item.count}</Text>
            </View>
          ) : (
            <ModelRow
              model={item.model}
              isFirst={item.isFirst}
              isLast={item.isLast}
              isBusy={item.model.id === removingId}
              {...(item.isCustom && { onRemove: removeModel })}
            />
          )}
        </View>
      )}
    />
  );
}

/**
 * The list is as high as its lines and shrinks when the sheet has less room, so it scrolls inside
 * the sheet. A heading keeps its text at the bottom of its line, which turns the spare height of a
 * second heading into the distance above it.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  list: { flexGrow: 0, flexShrink: 1 },
  heading: {
    flex: 1,
    flexDirection: "row",
    alignItems: "flex-end",
    justifyContent: "space-between",
    paddingHorizontal: spacing[1],
    paddingBottom: spacing[2],
  },
  notice: { alignItems: "center", justifyContent: "center", gap: spacing[3], paddingVertical: spacing[8] },
  muted: { ...text.caption, color: colors.foregroundMuted, textAlign: "center" },
  error: { ...text.body, color: colors.foreground, textAlign: "center" },
}));
