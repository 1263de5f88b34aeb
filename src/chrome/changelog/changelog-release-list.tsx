/*
 * Draws the first `count` releases and, as long as some are left over, a button that asks the
 * parent for more. The parent owns the count; this component only marks the release that matches
 * the running app.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { resolveAppVersion } from "@/device/app-version";
import { Button } from "@/ui/controls/button";
import { ChangelogReleaseView } from "./changelog-release-view";
import type { ChangelogRelease } from "./parse-changelog";

interface ListProps {
  releases: readonly ChangelogRelease[];
  count: number;
  onShowMore: () => void;
}

/** The first releases of the change log, and a button for more. */
export default function ChangelogReleaseList({ releases, count, onShowMore }: ListProps) {
  const { t } = useTranslation();
  // Worked out once per mount. A leading "v" is cut off, so "v1.2.0" matches a release named
  // "1.2.0"; without a known version no release is marked.
  const [installed] = useState(() => resolveAppVersion()?.replace(/^v/i, ""));
  return (
    <View style={styles.list}>
      {releases.slice(0, count).map((release) => (
        <ChangelogReleaseView
          key={`${release.version} ${release.date}`}
          release={release}
          isInstalled={release.version === installed}
        />
      ))}
      {releases.length > count && (
        <Button variant="ghost" testID="changelog-show-more" onPress={onShowMore} style={styles.more}>
          {t("changelog.showMore")}
        </Button>
      )}
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  list: { gap: spacing[8] },
  more: { alignSelf: "center" },
}));
