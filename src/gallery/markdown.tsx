/*
 * Renders sample Markdown at normal and compact size, with embedded HTML, and as text that arrives
 * bit by bit. The samples are plain constants; the finished ones go straight to the renderer,
 * while the streamed ones pass through StreamedText, which hands the part shown so far to a render
 * function. Streaming uses a parser of its own, created once and shared by both streamed exhibits.
 */
import { createAssistantMarkdownParser } from "@/rich-text/markdown/markdown-parser";
import { MarkdownRenderer } from "@/rich-text/markdown/markdown-renderer";
import { Exhibit, picture, StreamedText } from "./_layout";

/** 90 by 20, without the network. */
const badge =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAFoAAAAUAQMAAAA3NLhdAAAAA1BMVEU1wmQ2yQosAAAAC0lEQVR42mNgGAUAAQQAARmwM5sAAAAASUVORK5CYII=";

/**
 * Shown twice, whole and streamed, so the two results can be compared. Being a template literal,
 * it needs each backtick of the Markdown escaped. The fence inside the first numbered item is
 * indented by three spaces to stay part of that item; without them the list would be broken up.
 */
const answer = `The session store was reading **stale snapshots** because \`applyPage()\` ran before the gate had seen the page's first sequence. I moved the check in front of it, so a late page can no longer overwrite what the stream has already delivered.

What changed:

- \`src/session/timeline/page-policy.ts\` now refuses pages older than the *committed* sequence
- The reducer keeps the record it had when nothing is new
  - so rows do not draw again
  - and the scroll position stays
- Tests cover the race, see [the timeline notes](https://example.com/notes)

### How to check it

1. Start the daemon with a delay:
   \`\`\`sh
   npm run daemon -- --delay 400
   \`\`\`
2. Open a conversation and send a prompt.
3. Reload **while the answer streams**. Before, the last words vanished; now they stay.

| File | Lines | What it does |
| :--- | ---: | :--- |
| \`page-policy.ts\` | 42 | Decides whether a page may be applied, and why not |
| \`timeline-coverage.ts\` | 108 | Knows which sequences the device holds |

> A page that arrives late is not an error. It is simply no longer news.

Shall I also remove the old \`forceRefresh\` flag? Nothing reads it any more.`;

/**
 * Holds the awkward cases next to the common ones: an address with no space to break at, link
 * syntax inside code, three levels of lists, a list that starts at 8, a quote that ends in a list,
 * and a table of seven columns. The blank lines matter, since they make the second list loose and
 * keep blocks apart. The same text is drawn at both sizes, so an addition shows up in each.
 */
const everything = `# Heading 1, the title of a document
Text with **strong**, *emphasised*, ***both***, ~~struck~~ and \`inline code\`.
A single line break starts a new line.

## Heading 2
A [link](https://example.com), a bare address https://example.com/a/very/long/path/that/has/to/break/somewhere/in/the/middle/because/it/is/longer/than/the/line, \`a[link]\` in code and [\`code\` in a ~~struck~~ link](https://example.com).

### Heading 3
#### Heading 4
##### Heading 5
###### Heading 6

Raw HTML such as <span class="x">a span</span> stays text.

- One
- Two, with a text that is long enough to run over the end of its line on a narrow screen, and then some more
  1. First
  2. Second
     - Deep
- Three

A loose list:

8. **Eight.** Its items have paragraphs.

   A second paragraph.

9. Nine

10. Ten

> A quote with \`code\` and **strong** words.
>
> - and a list
> - that ends it

    indented code

---

| Left | Centre | Right |
| :--- | :---: | ---: |
| a | b | 1 |
| **strong** | \`code\` | 1,000 |

| # | Package | Version | Wanted | Latest | Location | Depended on by |
| - | - | - | - | - | - | - |
| 1 | react-native-worklets | 0.7.1 | 0.7.4 | 0.8.0 | node_modules/react-native-worklets | application |

Text, an image ![Badge](${badge}) and text.

![A wide one](${picture})

![One that is not there](missing.png)

\`\`\`ts
export const answer = 42;
\`\`\``;

/**
 * HTML of the sort found in pull request comments: a comment that comes first, details inside
 * details, an image within a link, and images in table cells. The last cell has a tag inside
 * backticks, which is code and not an image. The blank lines after a summary let the list below it
 * be read as Markdown.
 */
const htmlish = `<!-- Thanks for your contribution! -->
<img src="${badge}" height="20" alt="Passed"> **All 214 checks passed** in 3 minutes

The preview is ready.

<details>
<summary>What changed, <b>file</b> by file</summary>

- \`a.ts\`
- \`b.ts\`

<details><summary>Even more</summary>

Deep down.
</details>
</details>

<details>
<summary>Second</summary>
Body
</details>

<a href="https://example.com"><img src="${picture}" width="320" alt="Screenshot"></a>

<img src="${badge}" alt="Build"> <img src="${badge}" alt="Coverage">

| State | Check |
| - | - |
| <img src="${badge}" alt="ok"> | Types |
| <img src="${badge}" alt="failed"> | Lint, see \`<img src="x">\` |`;

const paragraph = "A paragraph with **strong** words, `code` and a [link](https://example.com) in it.";
/**
 * The blank line between the entries makes each a paragraph of its own, from "1: A paragraph" to
 * "200: A paragraph". With a single line break they would run together into one block.
 */
const longAnswer = Array.from({ length: 200 }, (_, block) => `${block + 1}: ${paragraph}`).join("\n\n");
/**
 * Made at module level because StreamedAnswer renders again for each new bit of text; a parser
 * created there would be a new object each time.
 */
const streamingParser = createAssistantMarkdownParser({ streaming: true });

/**
 * The renderer gets the whole text shown so far, not just the new part. HTML handling is switched
 * off here, unlike in the exhibits above, which leave that setting at its default.
 */
function StreamedAnswer({ text }: { text: string }) {
  return (
    <StreamedText text={text}>
      {(shown) => <MarkdownRenderer text={shown} markdownParser={streamingParser} enableHtmlish={false} />}
    </StreamedText>
  );
}

export default function MarkdownPage() {
  return (
    <>
      <Exhibit title="An answer">
        <MarkdownRenderer text={answer} />
      </Exhibit>
      <Exhibit title="Everything">
        <MarkdownRenderer text={everything} />
      </Exhibit>
      <Exhibit title="Compact">
        <MarkdownRenderer text={everything} compact />
      </Exhibit>
      <Exhibit title="With HTML">
        <MarkdownRenderer text={htmlish} compact />
      </Exhibit>
      <Exhibit title="An answer that streams in">
        <StreamedAnswer text={answer} />
      </Exhibit>
      <Exhibit title="200 blocks">
        <StreamedAnswer text={longAnswer} />
      </Exhibit>
    </>
  );
}
