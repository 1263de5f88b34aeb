/*
 * Draws the message that takes the place of the list when there is nothing to list. The kind of
 * the notice chooses the icon, the text and whether a button may follow, and every branch ends in
 * the same centred layout. Nothing is kept here: whether a retry is running comes from the caller,
 * so the button follows that flag.
 */
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Button } from "@/ui/controls/button";
import { Search, TriangleAlert } from "@/ui/icons";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { ModelBrowserActions } from "./browser-actions";
import type { BrowserNotice } from "./browser-items";
import { SmallSpinner } from "./browser-rows";

/**
 * Both are optional for the caller, and a missing `onRetryProvider` leaves the failure without a
 * button.
 */
interface Props extends Pick<ModelBrowserActions, "onRetryProvider" | "isRetryingProvider"> {
  notice: BrowserNotice;
}

export function BrowserNoticeView({ notice, onRetryProvider, isRetryingProvider = false }: Props) {
  const { t } = useTranslation();
  // The two kinds without a message return first, which narrows `notice` below them to the one
  // that carries `message` and `providerId`.
  if (notice.kind === "loading")
    return <CenteredNotice icon={<SmallSpinner />}>{t("modelSelector.loadingShort")}</CenteredNotice>;
  if (notice.kind === "noMatches") {
    const { query } = notice;
    // An empty query changes both the text and the test id: "abc" gives the text that names it and
    // `model-search-empty`, while "" gives the general text and no test id.
    return (
      <CenteredNotice
        icon={<ThemedIcon icon={Search} size={ICON_SIZE.md} color={foregroundMuted} />}
        testID={query ? "model-search-empty" : undefined}
      >
        {query ? t("modelSelector.noMatchesForQuery", { query }) : t("modelSelector.noMatches")}
      </CenteredNotice>
    );
  }
  // While a retry runs the button stays in place, disabled and with another label, so the notice
  // keeps its shape and a second press starts nothing.
  return (
    <CenteredNotice
      icon={<ThemedIcon icon={TriangleAlert} size={ICON_SIZE.md} color={foregroundMuted} />}
      action={
        onRetryProvider && (
          <Button
            variant="default"
            size="sm"
            disabled={isRetryingProvider}
            onPress={() => onRetryProvider(notice.providerId)}
          >
            {t(isRetryingProvider ? "modelSelector.retrying" : "modelSelector.retry")}
          </Button>
        )
      }
    >
      {notice.message}
    </CenteredNotice>
  );
}

interface CenteredNoticeProps {
  icon: ReactNode;
  /**
   * A plain string, because it is put straight into a `Text`.
   */
  children: string;
  action?: ReactNode;
  testID?: string;
}

export function CenteredNotice({ icon, children, action, testID }: CenteredNoticeProps) {
  return (
    <View testID={testID} style={styles.notice}>
      {icon}
      <Text style={styles.text}>{children}</Text>
      {action}
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  notice: {
    alignItems: "center",
    gap: spacing[2],
    paddingHorizontal: spacing[4],
    paddingVertical: spacing[6],
  },
  text: { color: colors.foregroundMuted, textAlign: "center", ...text.body },
}));
