/*
 * Lays an open combobox out as a floating dialog over a backdrop. useOpenCombobox supplies the
 * rows, the highlighted row and the handlers; useAnchoredPosition supplies the place and the room
 * beside the anchor. Both feed the frame style, together with the largest size measured so far,
 * which onLayout reports back into state. Search text goes to the hook, and the rows that it
 * returns are drawn by OptionsList unless the caller gives children.
 */
import { useRef, useState } from "react";
import { StatusBar, View, type ScrollViewInstance } from "react-native";
import { ScrollView } from "../scroll-view";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { inlineDynamicStyle } from "../controls/inline-dynamic-style";
import { mergeRefs } from "../merge-refs";
import { FloatingSurface } from "../overlays/floating-surface";
import { Overlay } from "../overlays/overlay";
import { SpokenWayOut } from "../overlays/spoken-way-out";
import { SurfaceBackdrop } from "../overlays/surface-backdrop";
import { useAnchoredPosition } from "../overlays/use-anchored-position";
import { InlineHeaderView } from "../sheets/sheet-header";
import { ComboboxFooter } from "./combobox-footer";
import type { ComboboxBodyProps } from "./combobox-props";
import { buildDesktopFrameStyle } from "./desktop-frame-style";
import { OptionsList } from "./options-list";
import { SearchInput } from "../text-input/search-input";
import { useOpenCombobox } from "./use-open-combobox";

/** With less room than this the popover goes to the other side of its anchor. */
const MIN_HEIGHT = 200;
const EDGE = 16;

/** An open combobox beside its anchor. */
export function ComboboxPopover(props: ComboboxBodyProps) {
  const {
    anchorRef,
    header,
    title,
    stickyHeader,
    searchable,
    searchPlaceholder,
    emptyText,
    footer,
    children,
    value,
    renderOption,
    optionsPosition = "below-search",
    desktopChildrenScrollEnabled = true,
    desktopPlacement,
    desktopPreventInitialFlash = true,
    desktopMinWidth = 0,
    desktopLockWidth = false,
    desktopFixedHeight,
  } = props;
  // The position is passed separately because its default is filled in here and the props may lack
  // it.
  const combobox = useOpenCombobox(props, optionsPosition);
  const { rows, layer, registration, resetKey, search, submit, select, close } = combobox;
  const isUpward = optionsPosition === "above-search";
  // StatusBar.currentHeight has a value on Android only; elsewhere the padding is just EDGE. A bar
  // of 24 makes it 40.
  const padding = EDGE + (StatusBar.currentHeight ?? 0);
  // The side is only a wish, and the returned placement may differ. Outside the web the wish is
  // the bottom, even for a list that is turned over.
  const { left, top, placement, isPlaced, room, setSurface, onLayout } = useAnchoredPosition(
    {
      anchorRef,
      side: isWeb && (isUpward || desktopPlacement === "top-start") ? "top" : "bottom",
      align: "start",
      offset: isWeb && isUpward ? 0 : 5,
      minHeight: MIN_HEIGHT,
    },
    padding,
    padding,
  );
  // A search leaves fewer and shorter rows: the popover keeps the size that it had, or the field would move. Below its
  // anchor the field stays where it is in any case.
  const [widest, setWidest] = useState(0);
  // Counts only while the popover stands above its anchor. If it was 320 high and a search leaves
  // two rows, 320 is still asked for as the least height, so the search field does not slide down.
  const [highest, setHighest] = useState(0);
  // The content stays hidden until both the place and the room are known, as it would otherwise
  // show first in the wrong spot. Callers that turn this off get a fade of 100 ms instead.
  const frame = buildDesktopFrameStyle({
    desktopMinWidth: Math.max(desktopMinWidth, widest),
    desktopLockWidth,
    referenceWidth: room?.anchorWidth,
    desktopFixedHeight,
    desktopMinHeight: placement.startsWith("top") ? highest : undefined,
    desktopPositionStyle: { left, top },
    shouldHideDesktopContent: desktopPreventInitialFlash && !(isPlaced && room),
    availableHeight: room?.height,
  });

  const list = useRef<ScrollViewInstance>(null);
  // A list turned over has its best match in the last row, so it is scrolled to the end whenever
  // its content changes size. Without animation, or the rows would be seen sliding at each letter
  // typed.
  const keepAtEnd = () => list.current?.scrollToEnd({ animated: false });

  // A header takes the place of stickyHeader, and either a header or children leave out the search
  // field. Children also replace the list of options, and they get the scroll view unless
  // desktopChildrenScrollEnabled is false.
  return (
    <Overlay layer={layer} onBack={close}>
      <SurfaceBackdrop onPress={close} />
      <FloatingSurface
        ref={mergeRefs(registration, setSurface)}
        testID="combobox-desktop-container"
        role="dialog"
        aria-modal
        aria-label={header?.title ?? title}
        tabIndex={-1}
        onLayout={(event) => {
          // Math.max lets the remembered size grow but not shrink, so measuring the frame that
          // this size itself has enlarged comes to rest: an equal value changes no state.
          const { width, height } = event.nativeEvent.layout;
          setWidest(Math.max(widest, width));
          setHighest(Math.max(highest, height));
          onLayout?.(event);
        }}
        fadeMs={desktopPreventInitialFlash ? undefined : 100}
        style={styles.surface}
        frameStyle={inlineDynamicStyle(frame)}
      >
        {header ? <InlineHeaderView header={header} /> : stickyHeader}
        {!header && !children && searchable && (
          <SearchInput
            autoFocus
            resetKey={resetKey}
            placeholder={searchPlaceholder}
            onChangeText={search}
            onSubmitEditing={submit}
          />
        )}
        {children && !desktopChildrenScrollEnabled ? (
          <View style={styles.body}>{children}</View>
        ) : (
          <ScrollView
            ref={list}
            style={styles.scroll}
            contentContainerStyle={isUpward && !children && styles.upward}
            onContentSizeChange={isUpward && !children ? keepAtEnd : undefined}
            showsVerticalScrollIndicator={false}
          >
            {children ?? (
              <OptionsList
                rows={rows}
                position={optionsPosition}
                value={value}
                activeIndex={combobox.activeIndex}
                isActiveInSight={combobox.isActiveInSight}
                onActivate={combobox.activate}
                emptyText={emptyText}
                onSelect={select}
                renderOption={renderOption}
                hasButtonsInRows={props.hasButtonsInRows}
              />
            )}
          </ScrollView>
        )}
        {footer && <ComboboxFooter>{footer}</ComboboxFooter>}
        <SpokenWayOut onClose={close} />
      </FloatingSurface>
    </Overlay>
  );
}

/**
 * With upward, rows too few to fill the scroll view sit at its lower end, next to the anchor. The
 * minHeight of 0 lets the body become smaller than its content.
 */
const styles = StyleSheet.create({
  surface: { overflow: "hidden" },
  body: { flexShrink: 1, flexGrow: 1, minHeight: 0 },
  scroll: { flexShrink: 1 },
  upward: { flexGrow: 1, justifyContent: "flex-end" },
});
