/*
 * Shows the explorer's views as a row of tabs over a content area. The choice is kept in the panel
 * store; from it and from the views on offer comes the one that is shown. The pull request view
 * depends on a query as well, so its tab can come and go while the explorer is open. Views that
 * were shown before stay mounted in retained panels, and only the shown one is active.
 */
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { TitlebarDragRegion } from "@/chrome/window/titlebar-drag-region";
import { ForgeBrandIcon } from "@/git/forge/forge-brand-icon";
import { useCheckoutPrStatusQuery } from "@/host-runtime/checkout/use-checkout-pr-status";
import type { CompactExplorerSidebarHostModel } from "@/panels/explorer-sidebar/compact-explorer-model";
import { explorerViews, isExplorerViewOffered } from "@/panels/explorer-sidebar/explorer-views";
import type { ExplorerTab } from "@/panels/panel-state/explorer-tab";
import { getPanelStore } from "@/panels/panel-state/panel-store";
import { usePanelStore } from "@/panels/panel-state/use-panel-store";
import { useMountedTabSet } from "@/panels/panes/use-mounted-tab-set";
import { moveFocusWithArrows } from "@/ui/controls/arrow-focus";
import { IconButton } from "@/ui/controls/icon-button";
import { pressWithSpace } from "@/ui/controls/press-with-space";
import { X } from "@/ui/icons";
import { HEADER_INNER_HEIGHT, HEADER_INNER_HEIGHT_MOBILE } from "@/ui/layout";
import { paneContentToolbarTrailingPadding } from "@/ui/pane-toolbar/pane-content-toolbar";
import { RetainedPanel } from "@/ui/retained-panel";
import { foreground, foregroundMuted } from "@/ui/themed-icon";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { WindowChromeSafeArea } from "@/ui/window-regions/window-chrome-safe-area";
import { ExplorerViewPanel } from "./explorer-view-panel";

interface Props {
  model: CompactExplorerSidebarHostModel;
  isOpen: boolean;
  onClose: () => void;
  /** Called before something opens in the workspace. */
  onLeave: () => void;
}

/** The explorer where it is no pane: its views as tabs, of which each is there from its first showing. */
export function ExplorerSidebarContent({ model, isOpen, onClose, onLeave }: Props) {
  const { t } = useTranslation();
  const { serverId, workspaceRoot: cwd, isGit } = model;
  const isCompact = useIsCompactFormFactor();
  // This is a wish only: the stored tab may belong to a view that this checkout does not offer.
  const chosen = usePanelStore(({ explorerTab }) => explorerTab);
  const views = explorerViews.filter((view) => isExplorerViewOffered(view, isGit));
  // The query is enabled only while the explorer is open and the checkout can have a pull request
  // view, so a closed explorer does not turn it on.
  const request = useCheckoutPrStatusQuery({
    serverId,
    cwd,
    enabled: isOpen && views.some(({ tab }) => tab === "pr"),
  });
  // A number of null covers both a status that is not there yet and a checkout without a pull
  // request; `isLoading` tells them apart below.
  const number = request.status?.number ?? null;
  // The pull request tab needs a number, with one exception: if it is the chosen tab, it stays
  // while the query loads. Otherwise the explorer would show another view first and jump back when
  // the number came. If loading ends with no number, the tab goes.
  const offered = views.filter(({ tab }) => tab !== "pr" || number !== null || (chosen === "pr" && request.isLoading));
  // Without the chosen view the first one on offer is shown, and null if there is none. The store
  // is not changed by this: with "pr" chosen and no number, the first tab shows, and "pr" is shown
  // again once a number is there.
  const shown = (offered.find(({ tab }) => tab === chosen) ?? offered[0])?.tab ?? null;
  // The cap equals the number of views on offer, so it leaves room for each of them to stay
  // mounted.
  const { mountedTabIds } = useMountedTabSet({
    activeTabId: shown,
    allTabIds: offered.map(({ tab }) => tab),
    cap: offered.length,
  });
  // The checkout goes along with the tab, so that the store can keep the choice for it.
  const choose = (tab: ExplorerTab) =>
    getPanelStore().getState().setExplorerTabForCheckout({ serverId, cwd, isGit, tab });
  // The pull request tab is labelled with its bare number, such as 12, or with a dash while it is
  // loading. A number alone says little to a screen reader, so that tab gets an `aria-label` with
  // the word before it.
  const labelOf = (tab: ExplorerTab) =>
    tab === "pr" ? (number?.toString() ?? "—") : t(`workspace.tabs.explorerSidebar.${tab}`);

  return (
    <View style={styles.explorer}>
      <WindowChromeSafeArea placement="inline" testID="explorer-header" style={styles.header}>
        <TitlebarDragRegion />
        <View role="tablist" onKeyDown={moveFocusWithArrows} style={styles.tabs}>
          {offered.map(({ tab }) => {
            // Only the shown tab can be reached with the Tab key; the others have a `tabIndex` of
            // -1 and are reached with the arrows, which the tab list handles. Space is handled on
            // each tab beside the press.
            const isShown = tab === shown;
            return (
              <Pressable
                key={tab}
                role="tab"
                aria-selected={isShown}
                aria-label={tab === "pr" ? `${t("panels.pullRequest.label")} ${labelOf(tab)}` : undefined}
                tabIndex={isShown ? 0 : -1}
                testID={`explorer-tab-${tab}`}
                onPress={() => choose(tab)}
                onKeyDown={pressWithSpace(() => choose(tab))}
                style={[styles.tab, isShown && styles.shown]}
              >
                {tab === "pr" && (
                  <ForgeBrandIcon
                    iconKind={request.forge}
                    size={13}
                    colorMapping={isShown ? foreground : foregroundMuted}
                  />
                )}
                <Text style={[styles.label, isShown && styles.shownLabel]}>{labelOf(tab)}</Text>
              </Pressable>
            );
          })}
        </View>
        <View style={{ paddingRight: isCompact ? paneContentToolbarTrailingPadding(true, "glyph") : 8 }}>
          <IconButton
            size={isCompact ? "small" : "large"}
            compact={isCompact}
            icon={X}
            label={t("workspace.tabs.explorerSidebar.close")}
            hidesTooltip
            testID="explorer-close"
            nativeID="explorer-close"
            onPress={onClose}
          />
        </View>
      </WindowChromeSafeArea>
      <View testID="explorer-content-area" style={styles.content}>
        {offered
          .filter(({ tab }) => mountedTabIds.has(tab))
          .map((view) => (
            <RetainedPanel key={view.tab} active={view.tab === shown}>
              <ExplorerViewPanel {...model} view={view} onLeave={onLeave} />
            </RetainedPanel>
          ))}
      </View>
    </View>
  );
}

/**
 * Sizes with `xs` and `md` follow the width of the screen. `minHeight: 0` lets the content become
 * smaller than what it holds, so that a long list scrolls inside it rather than stretch the
 * explorer.
 */
const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  explorer: { flex: 1, overflow: "hidden" },
  header: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    height: { xs: HEADER_INNER_HEIGHT_MOBILE, md: HEADER_INNER_HEIGHT },
    borderBottomWidth: 1,
    borderColor: colors.border,
  },
  tabs: { flexDirection: "row", gap: spacing[1], marginLeft: { xs: 4, md: 8 } },
  tab: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingVertical: spacing[2],
    paddingHorizontal: { xs: spacing[2], md: spacing[3] },
    borderRadius: borderRadius.md,
  },
  shown: { backgroundColor: colors.surfaceSidebarHover },
  label: { color: colors.foregroundMuted, userSelect: "none", ...text.body },
  shownLabel: { color: colors.foreground },
  content: { flex: 1, minHeight: 0 },
}));
