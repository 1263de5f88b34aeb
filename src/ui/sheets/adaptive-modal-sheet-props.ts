import type { ReactNode } from "react";
import type { DimensionValue, StyleProp, ViewStyle } from "react-native";
import type { IsolatedBottomSheetModalProps } from "./isolated-bottom-sheet-modal";
import type { SheetHeader } from "./sheet-header";

export interface AdaptiveModalSheetProps {
  header: SheetHeader;
  visible: boolean;
  /** The user asked to close: answer by setting `visible` to false. */
  onClose: () => void;
  /** False while it has to stay, and with it what was typed: nothing that the user does closes it then. */
  isClosable?: boolean;
  /** The dialog has gone from the screen. */
  onDismiss?: () => void;
  children?: ReactNode;
  /** A row below the body. */
  footer?: ReactNode;
  footerContainerStyle?: StyleProp<ViewStyle>;
  testID?: string;
  /** False lets the body see to its own scrolling. */
  scrollable?: boolean;
  contentStyle?: StyleProp<ViewStyle>;
  bodyStyle?: StyleProp<ViewStyle>;

  /** The rest of a sheet, in compact windows. It opens at the first height. */
  snapPoints?: string[];
  presentation?: IsolatedBottomSheetModalProps["presentation"];
  /** Header, body and footer take exactly what is visible of the sheet. */
  sizeContentToCurrentSnapPoint?: boolean;
  /** Puts the providers around the content that it needs: on phones it is drawn outside of the caller's tree. */
  contextBridge?: IsolatedBottomSheetModalProps["contextBridge"];

  /** The rest of a card, in wide windows. */
  desktopMaxWidth?: number;
  desktopHeight?: DimensionValue;
}
