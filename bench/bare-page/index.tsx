/*
 * Draws one word of text and nothing else of the app.
 */
import { Text } from "react-native";

export default function BarePage() {
  return <Text>Ruvak</Text>;
}
