import { Text } from "react-native";

export function FirstLightScreen() {
  return <Text>Ruvak</Text>;
}
