/**
 * Gives two deep imports of react-native-web the types of react-native's own `Animated.FlatList`
 * and `Animated.SectionList`; it has no effect at run time.
 */
declare module "react-native-web/dist/vendor/react-native/Animated/components/AnimatedFlatList" {
  import type { Animated } from "react-native";
  const AnimatedFlatList: typeof Animated.FlatList;
  export default AnimatedFlatList;
}

declare module "react-native-web/dist/vendor/react-native/Animated/components/AnimatedSectionList" {
  import type { Animated } from "react-native";
  const AnimatedSectionList: typeof Animated.SectionList;
  export default AnimatedSectionList;
}
