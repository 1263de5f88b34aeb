// oxlint-disable-next-line no-restricted-imports -- plugins get all of it
import * as everything from "react-native";
import FlatList from "react-native-web/dist/vendor/react-native/Animated/components/AnimatedFlatList";
import SectionList from "react-native-web/dist/vendor/react-native/Animated/components/AnimatedSectionList";

/** The page's own build has no animated lists among the rest, since they would come before the first screen. */
export const reactNative = { ...everything, Animated: { ...everything.Animated, FlatList, SectionList } };
