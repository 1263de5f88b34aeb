import type { RefObject } from "react";
import { View, type HostInstance } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { keepsFocus } from "../controls/keeps-focus";
import { useKeyboardShift } from "../keyboard/keyboard-shift";
import { AnimatedView, useAnimatedStyle, type SharedValue } from "../animation";
import { SPACING } from "../theme/scales";
import { Autocomplete, type AutocompleteProps } from "./autocomplete";
import type { AutocompleteOption } from "./autocomplete-option";
import { FloatingPanel, useFloatingPanelPortalHostName } from "./floating-panel-portal";
import { useHoldsFocus } from "./holds-focus";
import { useAnchorPlace, type AnchorPlace } from "./use-anchor-place";

interface Props<Option extends AutocompleteOption> extends Omit<AutocompleteProps<Option>, "maxHeight"> {
  visible: boolean;
  /** The view that the list stands above. */
  anchorRef: RefObject<HostInstance | null>;
}

const OFFSET_FROM_ANCHOR = SPACING[3];

/** An autocomplete list above its input. The keyboard carries it along without it being drawn anew. */
export function AutocompletePopover<Option extends AutocompleteOption>({ visible, anchorRef, ...list }: Props<Option>) {
  const hostName = useFloatingPanelPortalHostName();
  const { options, selectedIndex } = list;
  // Without the focus in the field, the person may be reading the conversation, which a list must not cover.
  const isWanted = useHoldsFocus(anchorRef) && visible && (options.length === 0 || selectedIndex >= 0);
  const { place, measuredShift } = useAnchorPlace({ isWanted, anchorRef, hostName, content: options });
  if (!isWanted || !place) return null;
  return (
    <FloatingPanel hostName={hostName}>
      <PlacedList {...list} place={place} measuredShift={measuredShift} />
    </FloatingPanel>
  );
}

interface PlacedProps<Option extends AutocompleteOption> extends AutocompleteProps<Option> {
  place: AnchorPlace;
  /** How far the keyboard had lifted the anchor when that was measured. */
  measuredShift: SharedValue<number>;
}

function PlacedList<Option extends AutocompleteOption>({ place, measuredShift, ...list }: PlacedProps<Option>) {
  const { top } = useSafeAreaInsets();
  const { layoutShift } = useKeyboardShift();
  const { x, y, width, hostHeight } = place;
  const lifted = useAnimatedStyle(() => {
    const delta = layoutShift.get() - measuredShift.get();
    return {
      bottom: hostHeight - y + OFFSET_FROM_ANCHOR + delta,
      maxHeight: Math.max(0, y - delta - top - 2 * OFFSET_FROM_ANCHOR),
    };
  }, [y, hostHeight, top]);
  return (
    <AnimatedView style={[{ position: "absolute", left: x, width }, lifted]}>
      <View {...keepsFocus} style={styles.content}>
        <Autocomplete {...list} />
      </View>
    </AnimatedView>
  );
}

const styles = StyleSheet.create({ content: { flexShrink: 1, minHeight: 0 } });
