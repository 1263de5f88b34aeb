import View from "react-native-web/dist/exports/View";

/** The height of a header, which no screen has. */
class Value {
  setValue() {}
}

/** Knows the animated values of plugins, which bring React Native's own animations with them. */
const Node = { [Symbol.hasInstance]: (value) => typeof value?.["__getValue"] === "function" };

/** What the router and the styles ask of React Native's animations, which are larger than both. */
export default { View, Value, Node };
