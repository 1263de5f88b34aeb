// What the router uses of React Native in a page. Only the router takes it as a whole there.
export { default as Animated } from "./still-animations.mjs";
export { default as Dimensions } from "react-native-web/dist/exports/Dimensions";
export { default as I18nManager } from "react-native-web/dist/exports/I18nManager";
export { default as Linking } from "react-native-web/dist/exports/Linking";
export { default as PixelRatio } from "react-native-web/dist/exports/PixelRatio";
export { default as Platform } from "react-native-web/dist/exports/Platform";
export { default as StyleSheet } from "react-native-web/dist/exports/StyleSheet";
export { default as View } from "react-native-web/dist/exports/View";
export { default as useColorScheme } from "react-native-web/dist/exports/useColorScheme";
