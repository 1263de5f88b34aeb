/*
 * Feeds made-up changes to the diff viewer and lets buttons switch its layout, wrap its lines,
 * insert lines and jump to the last file. Short strings with a leading marker are parsed once into
 * file records, which become the first value of the files state. That state and the layout go both
 * to the review controller and to the document, so the two work on the same lines.
 */
import { useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { CheckoutDiffFile, DiffLine, DiffToken } from "@/protocol/checkout-records";
import { useInlineReviewController } from "@/diff/reviews/use-inline-review-controller";
import { DiffDocument } from "@/diff/surface/diff-document";
import type { WorkingDiffMode } from "@/diff/surface/diff-document-mode";
import { Button } from "@/ui/controls/button";
import { Row } from "./_layout";

const types = { "-": "remove", "+": "add", " ": "context", "@": "header" } as const;

/**
 * Splits into runs of whitespace, quoted strings, words and other signs: `return "a b";` gives
 * return as a keyword, a space, "a b" as one string, and the semicolon. A quote without a partner
 * fits none of these and would be missing from the tokens, so quotes must come in pairs.
 */
function colorize(content: string): DiffToken[] {
  // match returns null when nothing fits, as for the empty content of the line " "; the fallback
  // turns that into no tokens.
  return (content.match(/\s+|"[^"]*"|\w+|[^\w\s"]+/g) ?? []).map((text) => {
    if (text.startsWith('"')) return { text, style: "string" };
    return { text, style: /^(const|return|function|if|export)$/.test(text) ? "keyword" : null };
  });
}

/** Each line as git prints it. */
function toFile(path: string, lines: string[], rest: Partial<CheckoutDiffFile> = {}): CheckoutDiffFile {
  const parsed = lines.map((line): DiffLine => {
    // The first character is the marker and is cut off. That is why headers are written with three
    // signs: "@@@ -1 +0,0 @@" is shown as "@@ -1 +0,0 @@".
    const content = line.slice(1);
    return { type: types[line[0] as keyof typeof types], content, tokens: colorize(content) };
  });
  // Headers and context lines count for neither side: receipt.js comes out at 4 additions and 2
  // deletions.
  const count = (type: string) => parsed.filter((line) => line.type === type).length;
  const hunks = [{ oldStart: 10, oldCount: parsed.length, newStart: 12, newCount: parsed.length, lines: parsed }];
  // rest is spread last so that a caller can override the defaults, as isNew and isDeleted do.
  return { path, isNew: false, isDeleted: false, additions: count("add"), deletions: count("remove"), hunks, ...rest };
}

const long = `+const long = [${Array.from({ length: 60 }, (_, index) => `"item ${index}"`).join(", ")}];`;
/**
 * The first file must keep a hunk that begins with a header, because addAbove inserts after it.
 * "__proto__" is a path that a plain object keyed by path would not store as an ordinary entry.
 */
const mixed = [
  toFile("src/receipt.js", [
    "@@@ -10,8 +12,9 @@ function total(items)",
    " function total(items) {",
    "-  const sum = items.length;",
    "-  return sum;",
    '+  if (items.length === 0) return "nothing";',
    "+\tconst tabbed =\titems.reduce((sum, item) => sum + item.price, 0);",
    '+  const words = "漢字 und 😀👨‍👩‍👧 é́ مرحبا";',
    long,
    " }",
    " ",
    ...Array.from({ length: 40 }, (_, index) => ` // line ${index}`),
  ]),
  toFile("assets/logo.png", [], { status: "binary" }),
  toFile("data/huge.json", [], { status: "too_large", isNew: true }),
  toFile("__proto__", ["@@@ -1 +0,0 @@", "-gone"], { isDeleted: true }),
  toFile(
    "src/a-folder/with-a-long-name/of-a-file.ts",
    ["@@@", ...Array.from({ length: 60 }, (_, index) => `+export const value${index} = ${index};`)],
    { isNew: true },
  ),
];

export default function Diffs() {
  const [files, setFiles] = useState(mixed);
  const [layout, setLayout] = useState<"unified" | "split">("unified");
  const [wrapLines, setWrapLines] = useState(false);
  const [paths, setPaths] = useState<readonly string[]>([]);
  const reviewActions = useInlineReviewController({
    reviewDraftKey: "gallery",
    diffFiles: files,
    isComparisonChosen: true,
    layout,
  });
  // Each press of "Last file" stores the time as a new id, so asking again for the same path still
  // differs from the request before.
  const [focus, setFocus] = useState<{ focusPath?: string; focusRequestId?: number }>({});
  const mode: WorkingDiffMode = {
    kind: "working",
    ...focus,
    onCopyPath: () => {},
    onRevert: () => {},
    reviewActions,
  };
  const [first, ...others] = files;
  // Puts five lines between the header and the rest; a second press puts its five above the
  // earlier ones. File, hunk and line list are copied, not changed, since mixed is also the
  // starting state of the next mount.
  const addAbove = () => {
    const hunk = first!.hunks[0]!;
    const added: DiffLine[] = Array.from({ length: 5 }, (_, index) => ({ type: "add", content: `// new ${index}` }));
    const lines = [hunk.lines[0]!, ...added, ...hunk.lines.slice(1)];
    setFiles([{ ...first!, hunks: [{ ...hunk, lines }] }, ...others]);
  };
  return (
    <>
      <Row>
        <Button size="xs" onPress={() => setLayout(layout === "split" ? "unified" : "split")}>
          Layout
        </Button>
        <Button size="xs" onPress={() => setWrapLines(!wrapLines)}>
          Wrap
        </Button>
        <Button size="xs" onPress={addAbove}>
          Agent writes
        </Button>
        <Button size="xs" onPress={() => setFocus({ focusPath: files.at(-1)!.path, focusRequestId: Date.now() })}>
          Last file
        </Button>
      </Row>
      <View style={styles.box}>
        <DiffDocument
          files={files}
          mode={mode}
          displayPreferences={{ layout, wrapLines, codeFontSize: 12, monoFontFamily: "" }}
          collapseState={{ paths, onChange: setPaths }}
        />
      </View>
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({
  box: { height: 640, borderWidth: 1, borderColor: colors.border },
}));
