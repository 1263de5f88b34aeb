import MaskedViewOfLibrary from "@react-native-masked-view/masked-view";
import type { ComponentType, ReactElement } from "react";
import type { ViewProps } from "react-native";

/** Shows its children only where the mask draws. The library's own types don't fit this React Native. */
export const MaskedView = MaskedViewOfLibrary as unknown as ComponentType<ViewProps & { maskElement: ReactElement }>;
