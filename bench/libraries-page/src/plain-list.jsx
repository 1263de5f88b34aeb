import { FlatList, Text, View } from "react-native";

const texts = [
  "It is in the log now.",
  "Read receipts/dinner-477.txt",
  "The prices are as they stand on the receipt; the tip is not in them. House red is hard to read, so I compare it with the menu, and ask where that says nothing.",
  "Thinking",
];
const rows = Array.from({ length: 10_000 }, (_, index) => texts[index % texts.length]);

/** As many rows as a long conversation has, each no more than a text, in the libraries' own list. */
export default function PlainList() {
  return (
    <View style={{ position: "fixed", inset: 0 }}>
      <FlatList
        testID="plain-list"
        data={rows}
        keyExtractor={(_, index) => `${index}`}
        renderItem={({ item }) => (
          <View testID="plain-row" style={{ padding: 10 }}>
            <Text>{item}</Text>
          </View>
        )}
      />
    </View>
  );
}
