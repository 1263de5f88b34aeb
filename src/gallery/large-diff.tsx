/*
 * Puts a very large generated diff into the diff view, to see how it copes. The files are built
 * once when the module loads, and also put on globalThis for the benchmark. The buttons change
 * only page state: whether the view is mounted, its layout and its wrapping.
 */
import { useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { CheckoutDiffFile, DiffLine } from "@/protocol/checkout-records";
import { DiffDocument } from "@/diff/surface/diff-document";
import { Button } from "@/ui/controls/button";
import { Row } from "./_layout";

const FILES = 100;
/** In each file: ten lines that make way for ten others, and five that stay. */
const CHANGES = 25;

function makeFile(file: number): CheckoutDiffFile {
  // The header's 375 is 25 changes of 15 lines on each side: ten removed or added, and five of
  // context. It must agree with the counts in the hunk below.
  const lines: DiffLine[] = [{ type: "header", content: "@@ -1,375 +1,375 @@" }];
  // The running length of lines makes each name unique in its file: file 0 starts with before1 =
  // compute(0, "0"), and its first added line is after11 = compute(0, "0").
  const add = (type: DiffLine["type"], count: number, text: string) => {
    for (let index = 0; index < count; index += 1)
      lines.push({ type, content: `  const ${text}${lines.length} = compute(${file}, "${index}");` });
  };
  for (let change = 0; change < CHANGES; change += 1) {
    add("remove", 10, "before");
    add("add", 10, "after");
    add("context", 5, "value");
  }
  const hunks = [{ oldStart: 1, oldCount: 375, newStart: 1, newCount: 375, lines }];
  const path = `src/part-${file}.ts`;
  return { path, isNew: false, isDeleted: false, additions: 10 * CHANGES, deletions: 10 * CHANGES, hunks };
}

/**
 * Made outside the component, so the array keeps its identity when a button redraws the page.
 */
const files = Array.from({ length: FILES }, (_, index) => makeFile(index));
// The benchmark gives the same lines to another view.
Object.assign(globalThis, { largeDiff: files });

/** 50,000 changed lines, which come at a press. */
export default function LargeDiff() {
  // Closing unmounts the view, while layout and wrapping live here and survive until it is opened
  // again.
  const [isOpen, setOpen] = useState(false);
  const [wrapLines, setWrapLines] = useState(false);
  const [layout, setLayout] = useState<"unified" | "split">("unified");
  return (
    <>
      <Row>
        <Button size="xs" onPress={() => setOpen(!isOpen)}>
          Open
        </Button>
        <Button size="xs" onPress={() => setLayout(layout === "split" ? "unified" : "split")}>
          Layout
        </Button>
        <Button size="xs" onPress={() => setWrapLines(!wrapLines)}>
          Wrap
        </Button>
      </Row>
      <View testID="large-diff" style={styles.box}>
        {isOpen && (
          <DiffDocument
            files={files}
            mode={{ kind: "working" }}
            displayPreferences={{ layout, wrapLines, codeFontSize: 12, monoFontFamily: "" }}
          />
        )}
      </View>
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  box: { height: 640, borderWidth: 1, borderColor: colors.border },
}));
