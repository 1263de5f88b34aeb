/*
 * Draws the frame of the sheets for tool calls: a bottom sheet with its own backdrop and
 * background, and a header with icon, title and close button. The two are separate, so a caller
 * puts the header among the sheet's children, along with the content. Neither keeps the sheet's
 * state: the caller says through "visible" whether it is up, and the close button only calls
 * onClose.
 */
import {
  BottomSheetBackdrop,
  type BottomSheetBackdropProps,
  type BottomSheetBackgroundProps,
} from "@gorhom/bottom-sheet";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { X } from "@/ui/icons";
import { BottomSheet } from "@/ui/sheets/bottom-sheet";
import { BottomSheetVisibleContent } from "@/ui/sheets/compact-sheet";
import type { IsolatedBottomSheetModalProps } from "@/ui/sheets/isolated-bottom-sheet-modal";
import { unspoken } from "@/ui/sheets/sheet-look";
import { ICON_SIZE } from "@/ui/theme/scales";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import type { ToolCallIcon } from "./tool-call-icon";

interface ToolCallSheetModalProps extends Pick<IsolatedBottomSheetModalProps, "contextBridge" | "children" | "label"> {
  visible: boolean;
  onClose: () => void;
  onDismiss?: () => void;
}

/**
 * The heights at which the sheet rests, by index: 0 is 60%, 1 is 95%. Kept outside of the
 * component, so that each drawing passes the same array.
 */
const snapPoints = ["60%", "95%"];

/** The sheet of everything that tool calls show in a compact window. */
export function ToolCallSheetModal({ children, ...sheet }: ToolCallSheetModalProps) {
  return (
    <BottomSheet {...sheet} snapPoints={snapPoints} backdropComponent={Backdrop} backgroundComponent={Background}>
      <BottomSheetVisibleContent>{children}</BottomSheetVisibleContent>
    </BottomSheet>
  );
}

function Backdrop(props: BottomSheetBackdropProps) {
  // Index -1 is the closed sheet. The dimming is full from index 0 on; with the library's defaults
  // it would only begin to show above the lower height of 60%.
  return <BottomSheetBackdrop {...props} {...unspoken} appearsOnIndex={0} disappearsOnIndex={-1} opacity={0.5} />;
}

function Background({ style }: BottomSheetBackgroundProps) {
  // Takes no touches itself. The sheet's own style comes first, so that the colour and the corners
  // set here win.
  return <View pointerEvents="none" style={[style, styles.background]} />;
}

interface ToolCallSheetHeaderProps {
  icon: ToolCallIcon;
  title: string;
  titleLines: number;
  onClose: () => void;
  /**
   * Also the stem of two more ids: "sheet" would give "sheet-summary" for the title and
   * "sheet-close" for the button.
   */
  testID: string;
}

export function ToolCallSheetHeader({ icon, title, titleLines, onClose, testID }: ToolCallSheetHeaderProps) {
  const { t } = useTranslation();
  return (
    <View testID={testID} style={styles.header}>
      <ThemedIcon icon={icon} size={ICON_SIZE.lg} color={foreground} />
      <Text role="heading" testID={`${testID}-summary`} numberOfLines={titleLines} style={styles.title}>
        {title}
      </Text>
      <Pressable
        testID={`${testID}-close`}
        accessibilityRole="button"
        accessibilityLabel={t("common.actions.close")}
        onPress={onClose}
        style={styles.close}
      >
        <ThemedIcon icon={X} size={ICON_SIZE.lg} color={foregroundMuted} />
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing, text }) => ({
  background: {
    backgroundColor: colors.surface2,
    borderTopLeftRadius: borderRadius["2xl"],
    borderTopRightRadius: borderRadius["2xl"],
  },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: spacing[2],
    paddingLeft: spacing[3],
    paddingRight: spacing[2],
    paddingBottom: spacing[2],
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  title: { flex: 1, minWidth: 0, ...text.bodyStrong, color: colors.foreground },
  close: { padding: spacing[2] },
}));
