/*
 * Draws the bar above a pull request, with a link to its page and a button that refreshes the
 * checkout. The refresh hook supplies the button's whole behaviour: whether it exists, whether it
 * is busy and what a press does. The form factor decides the button's size and the space at the
 * bar's end.
 */
import { useTranslation } from "react-i18next";
import { StyleSheet } from "react-native-unistyles";
import { LoadingSpinner } from "@/ui/controls/activity-indicator";
import { Button } from "@/ui/controls/button";
import { IconButton } from "@/ui/controls/icon-button";
import { ExternalLink, RotateCw } from "@/ui/icons";
import { useExternalLink } from "@/ui/overlays/use-external-link";
import { PaneContentToolbar, paneContentToolbarTrailingPadding } from "@/ui/pane-toolbar/pane-content-toolbar";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useRefreshCheckout } from "../actions/use-refresh-checkout";

interface Props {
  serverId: string;
  cwd: string;
  url: string;
  brandLabel: string;
}

/**
 * Kept outside the toolbar so that its type stays the same between renders; made inside, the
 * spinner would be mounted again and start over each time.
 */
const Spinner = ({ color }: { color: string }) => <LoadingSpinner color={color} />;

export function PullRequestToolbar({ serverId, cwd, url, brandLabel }: Props) {
  const { t } = useTranslation();
  const isCompact = useIsCompactFormFactor();
  const link = useExternalLink(url);
  // Where refreshing isn't supported the button is left out. While it runs, the button is
  // disabled, so a second press can't start another, and its label changes along with the icon.
  const { isSupported, isRefreshing, onRefresh } = useRefreshCheckout({ serverId, cwd });
  return (
    <PaneContentToolbar
      testID="pr-pane-toolbar"
      style={[styles.toolbar, { paddingRight: paneContentToolbarTrailingPadding(isCompact, "glyph") }]}
    >
      <Button {...link} variant="ghost" size="xs" leftIcon={ExternalLink} testID="pr-pane-view-pr">
        {t("workspace.git.pr.actions.viewPullRequest")}
      </Button>
      {isSupported && (
        <IconButton
          size="small"
          compact={isCompact}
          icon={isRefreshing ? Spinner : RotateCw}
          label={
            isRefreshing
              ? t("workspace.git.diff.refreshing")
              : t("workspace.git.diff.refreshState", { brand: brandLabel })
          }
          disabled={isRefreshing}
          testID="pr-pane-refresh"
          onPress={onRefresh}
        />
      )}
    </PaneContentToolbar>
  );
}

/**
 * Sets the left padding only; the right one depends on the form factor and is added inline.
 */
const styles = StyleSheet.create(({ colors, spacing }) => ({
  toolbar: { paddingLeft: spacing[1], backgroundColor: colors.surfaceSidebar },
}));
