import { useEffect, useMemo, useRef, type ReactElement } from "react";
import { View, type FlatListInstance, type HostInstance } from "react-native";
import { StyleSheet, useUnistyles } from "react-native-unistyles";
import { isNative } from "@/device/platform";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { useDialogKeys } from "@/ui/overlays/use-dialog-keys";
import { dispatchDesktopKey } from "@/ui/row/dispatch-desktop-key";
import { useActiveIndex } from "@/ui/row/use-active-index";
import { useScrollKit } from "@/ui/sheets/scroll-kit";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableValue } from "@/ui/use-stable-value";
import { buildModelKey } from "../../models/provider-rows";
import type { ModelBrowserActions } from "./browser-actions";
import { describeBrowser, getFirstBrowserIndex, getNextBrowserIndex, type BrowserItem } from "./browser-items";
import { BrowserNoticeView } from "./browser-notice-view";
import {
  BrowserHeading,
  CreateAgentProfileRow,
  ModelBrowserRow,
  AgentProfilePickerRowView,
  GroupProviderButton,
} from "./browser-rows";
import type { ModelBrowserState } from "./use-model-browser";

interface Props extends ModelBrowserActions {
  state: ModelBrowserState;
  /** The empty search field, once it has the focus, lists every model. */
  searchAllOnFocus?: boolean;
  /** In place of the providers, while nothing is searched for. */
  rootBrowseContent?: ReactElement;
  showProfilesSection?: boolean;
}

/** Rows above the chosen one that are in sight when a long list opens there. */
const ROWS_BEFORE_SELECTED = 3;

/** Exact, so that a list of hundreds opens in its middle at once. It follows the size of the letters. */
function useItemHeights(): { row: number; heading: number } {
  const { text, spacing } = useUnistyles().theme;
  const isCompact = useIsCompactFormFactor();
  const least = isCompact ? 44 : 36;
  return {
    row: Math.max(least, text.body.lineHeight + spacing[2]),
    heading: Math.max(isCompact ? 44 : 32, text.caption.lineHeight + spacing[2]),
  };
}

/** Where each item begins, and at last where the list ends. */
function measureItems(items: readonly BrowserItem[], heights: ReturnType<typeof useItemHeights>): number[] {
  const offsets = [0];
  for (const { kind } of items) offsets.push(offsets.at(-1)! + heights[kind === "heading" ? "heading" : "row"]);
  return offsets;
}

/** Providers, their models and the profiles, to be looked through or searched. It scrolls by itself. */
export function ModelBrowser({
  state,
  searchAllOnFocus = false,
  rootBrowseContent,
  showProfilesSection = true,
  ...actions
}: Props) {
  const { view, providers, isLoading, searchQuery, selectedProvider, selectedModel, serverId } = state;
  const profiles = (showProfilesSection && state.profiles?.rows) || null;
  const isSearchFocused = searchAllOnFocus && state.isSearchFocused;
  const canEditProfiles = Boolean(actions.onEditProfiles);
  const hasOwnContent = Boolean(rootBrowseContent);
  const content = useMemo(
    () =>
      describeBrowser({
        view,
        providers,
        isLoading,
        profiles,
        canEditProfiles,
        searchQuery,
        isSearchFocused,
        hasOwnContent,
      }),
    [view, providers, isLoading, profiles, canEditProfiles, searchQuery, isSearchFocused, hasOwnContent],
  );
  // When the browser opens, the host looks for models again. An answer with nothing new must leave the list the same
  // object, or the row that Enter chooses would move.
  const { items, notice } = useStableValue(content);

  const { row: rowHeight, heading: headingHeight } = useItemHeights();
  const offsets = useMemo(
    () => measureItems(items, { row: rowHeight, heading: headingHeight }),
    [items, rowHeight, headingHeight],
  );

  const selectedKey = buildModelKey(selectedProvider, selectedModel);
  const firstIndex = getFirstBrowserIndex(items, { searchQuery, selectedKey });
  const { activeIndex, moveTo } = useActiveIndex(items.length, firstIndex, [items]);

  const choose = (item: BrowserItem) => {
    if (item.kind === "model") actions.onSelect(item.row.provider, item.row.modelId);
    else if (item.kind === "profile") actions.onApplyProfile?.(item.profile.id);
    else if (item.kind === "provider") state.drillDown(item.provider.id, item.provider.label);
    else if (item.kind === "createProfile") actions.onEditProfiles?.();
  };

  const body = useRef<HostInstance>(null);
  const list = useRef<FlatListInstance>(null);
  const shown = useRef({ top: 0, height: 0 });
  useEffect(() => {
    // The best match stands first.
    if (searchQuery) list.current?.scrollToOffset({ offset: 0, animated: false });
  }, [searchQuery]);
  const moveAndReveal = (index: number) => {
    moveTo(index);
    const { top, height } = shown.current;
    const [start, end] = [offsets[index]!, offsets[index + 1]!];
    const offset = start < top ? start : end > top + height ? end - height : undefined;
    if (offset !== undefined) list.current?.scrollToOffset({ offset, animated: false });
  };
  const getNextIndex = (key: "ArrowUp" | "ArrowDown") => getNextBrowserIndex(items, activeIndex, key);
  const target = { rows: items, activeIndex, setActiveIndex: moveAndReveal, getNextIndex, select: choose };
  useDialogKeys(body, (event) => dispatchDesktopKey(target, event.key, event));

  const { FlatList, ScrollView } = useScrollKit();
  const footer = view.kind === "all" && !searchQuery.trim() && !isSearchFocused ? rootBrowseContent : undefined;
  const endsWithFocus = isSearchFocused && !searchQuery.trim();
  if (notice)
    return (
      <View ref={body} style={styles.fill}>
        <ScrollView>
          <BrowserNoticeView notice={notice} {...actions} />
        </ScrollView>
      </View>
    );
  const firstRow = firstIndex > 2 * ROWS_BEFORE_SELECTED ? firstIndex - ROWS_BEFORE_SELECTED : undefined;
  return (
    <View ref={body} style={styles.fill}>
      <FlatList
        ref={list}
        // Another list begins at its own place.
        key={view.kind === "all" ? "all" : view.providerId}
        testID={items.at(-1)?.kind === "model" ? "compact-model-list" : "compact-provider-list"}
        data={items}
        extraData={[activeIndex, selectedKey, actions]}
        keyExtractor={({ key }) => key}
        getItemLayout={(_, index) => ({
          index,
          offset: offsets[index] ?? 0,
          length: (offsets[index + 1] ?? 0) - (offsets[index] ?? 0),
        })}
        initialScrollIndex={firstRow}
        initialNumToRender={14}
        windowSize={5}
        ListFooterComponent={footer}
        keyboardShouldPersistTaps="handled"
        // On a web page any scrolling, even by the arrow keys, would take the focus from the search field. On a
        // phone, the list of all models may be there only while that field has the focus, and would vanish when it is
        // scrolled.
        keyboardDismissMode={isNative && !endsWithFocus ? "on-drag" : "none"}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={32}
        onLayout={({ nativeEvent }) => void (shown.current.height = nativeEvent.layout.height)}
        onScroll={({ nativeEvent }) => void (shown.current.top = nativeEvent.contentOffset.y)}
        style={styles.list}
        renderItem={({ item, index }) => (
          <View style={[styles.line, inlineDynamicStyle({ height: offsets[index + 1]! - offsets[index]! })]}>
            <BrowserLine
              item={item}
              serverId={serverId}
              isActive={index === activeIndex}
              isSelected={item.key === selectedKey}
              actions={actions}
              onPress={() => choose(item)}
            />
          </View>
        )}
      />
    </View>
  );
}

interface LineProps {
  item: BrowserItem;
  serverId: string | null;
  isActive: boolean;
  isSelected: boolean;
  actions: ModelBrowserActions;
  onPress: () => void;
}

function BrowserLine({ item, isSelected, actions, ...row }: LineProps) {
  if (item.kind === "heading") return <BrowserHeading item={item} onEditProfiles={actions.onEditProfiles} />;
  if (item.kind === "profile") return <AgentProfilePickerRowView item={item} {...row} />;
  if (item.kind === "createProfile") return <CreateAgentProfileRow {...row} />;
  if (item.kind === "provider") return <GroupProviderButton item={item} {...row} />;
  return <ModelBrowserRow item={item} isSelected={isSelected} actions={actions} {...row} />;
}

const styles = StyleSheet.create({
  fill: { flex: 1, minHeight: 0 },
  list: { flex: 1 },
  line: { justifyContent: "center" },
});
