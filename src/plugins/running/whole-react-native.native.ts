// oxlint-disable-next-line no-restricted-imports -- plugins get all of it
export * as reactNative from "react-native";
