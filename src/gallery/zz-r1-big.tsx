import { useState } from "react";
import { Text } from "react-native";
import { Button } from "@/ui/controls/button";
import { MarkdownFenceBlock } from "@/rich-text/markdown/markdown-fence-block";
const line = 'export const value = useMemo(() => `Hello, ${name}!\\n`, [name, 42]); // comment\n';
export default function Big() {
  const [n, setN] = useState(0);
  const [extra, setExtra] = useState("");
  return (
    <>
      <Button onPress={() => setN(n ? 0 : 500)}>mount</Button>
      <Button onPress={() => setExtra(extra + "a = b + 1;")}>grow</Button>
      <Text>{String(n)}</Text>
      {n > 0 && <MarkdownFenceBlock info="ts" phase="complete" code={line.repeat(n) + extra + "\n"} textStyle={{ fontSize: 12 }} />}
    </>
  );
}
