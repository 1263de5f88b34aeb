/*
 * Shows the change log in a sheet that is opened and closed through a store. The host passes the
 * visibility on, and the sheet hands it to the hooks that load the releases and count how many to
 * draw. The body then picks between the notes, a spinner and an error with a retry button. The
 * list comes in a separately loaded module, so there are two waits: one for the releases and one
 * for the code that draws them.
 */
import { Suspense } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { CHANGELOG_URL } from "@/navigation/product-pages";
import { ActivityIndicator } from "@/ui/controls/activity-indicator";
import { Alert } from "@/ui/controls/alert";
import { Button } from "@/ui/controls/button";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowUpRight, Gift } from "@/ui/icons";
import { useOpenExternalUrl } from "@/ui/overlays/use-open-external-url";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";
import { lazySheet } from "@/ui/sheets/lazy-sheet";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { useValueWhile } from "@/ui/use-value-while";
import { useChangelogStore } from "./changelog-store";
import type { ChangelogRelease } from "./parse-changelog";
import { useChangelog } from "./use-changelog";
import { useRevealedReleases } from "./use-revealed-releases";

/** The notes are drawn as markdown, a large piece that most starts of the app never need. */
const { Sheet: ReleaseList, useAhead } = lazySheet(() => import("./changelog-release-list"));

/** Mounted once; `openChangelog` opens it. */
export function ChangelogHost() {
  const { visible, close } = useChangelogStore();
  return <ChangelogSheet visible={visible} onClose={close} />;
}

interface Props {
  visible: boolean;
  onClose: () => void;
}

/**
 * Stays mounted while closed, so its hooks run then too; `visible` is what tells them whether the
 * sheet is in use.
 */
export function ChangelogSheet({ visible, onClose }: Props) {
  const { t } = useTranslation();
  const openExternalUrl = useOpenExternalUrl();
  // Told of the opening at once and not when the releases arrive, as `ReleaseList` is not rendered
  // before that.
  useAhead(visible);
  const { releases, isError, reload } = useChangelog(visible);
  // Needs both an open sheet and loaded releases, so the time spent waiting for the notes does not
  // count as showing them.
  const { count, showMore } = useRevealedReleases(visible && releases !== undefined);
  // The body draws this value and not `count` itself, which starts over between openings: a list
  // grown to 15 is back at 5 when the sheet is next opened.
  const shownCount = useValueWhile(visible, count);
  return (
    <AdaptiveModalSheet
      testID="changelog-sheet"
      visible={visible}
      onClose={onClose}
      snapPoints={["85%", "95%"]}
      desktopMaxWidth={620}
      desktopHeight="85%"
      header={{
        title: t("changelog.title"),
        leading: <ThemedIcon icon={Gift} size={ICON_SIZE.md} color={foregroundMuted} />,
        actions: (
          <IconButton
            icon={ArrowUpRight}
            label={t("changelog.openWebsite")}
            testID="changelog-open-website"
            hitSlop={8}
            onPress={() => openExternalUrl(CHANGELOG_URL)}
          />
        ),
      }}
    >
      <ChangelogBody releases={releases} isError={isError} count={shownCount} onShowMore={showMore} onRetry={reload} />
    </AdaptiveModalSheet>
  );
}

interface BodyProps {
  /**
   * Undefined as long as there is nothing to draw, whether still loading or failed; `isError`
   * tells the two apart.
   */
  releases: readonly ChangelogRelease[] | undefined;
  isError: boolean;
  count: number;
  onShowMore: () => void;
  onRetry: () => void;
}

function ChangelogBody({ releases, isError, count, onShowMore, onRetry }: BodyProps) {
  const { t } = useTranslation();
  // Releases come before the error, so notes that are already there stay when a later load fails.
  // The `Suspense` boundary encloses only the list, so the sheet and its header remain while the
  // module loads.
  if (releases)
    return (
      <Suspense fallback={<Loading />}>
        <ReleaseList releases={releases} count={count} onShowMore={onShowMore} />
      </Suspense>
    );
  // Neither releases nor an error means that the first answer is still on its way.
  if (!isError) return <Loading />;
  return (
    <View style={styles.center}>
      <Alert
        variant="error"
        testID="changelog-error"
        title={t("changelog.error.title")}
        description={t("changelog.error.description")}
      >
        <Button size="sm" variant="outline" testID="changelog-retry" onPress={onRetry}>
          {t("common.actions.retry")}
        </Button>
      </Alert>
    </View>
  );
}

/**
 * Used for both waits, so the look does not change when the releases are there but the list's
 * module is not.
 */
function Loading() {
  const { t } = useTranslation();
  return (
    <View style={styles.center}>
      <ActivityIndicator
        size="large"
        aria-label={t("common.loading")}
        uniProps={({ colors }) => ({ color: colors.foregroundMuted })}
      />
    </View>
  );
}

/**
 * The minimum height gives the spinner and the error room to be centred in when the sheet's
 * content has no height of its own.
 */
const styles = StyleSheet.create({
  center: { flexGrow: 1, minHeight: 160, alignItems: "center", justifyContent: "center" },
});
