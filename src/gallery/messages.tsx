/*
 * Shows assistant messages with links, images, streaming and excessive length, without a host
 * client. Messages sets up the resolver for file links around all exhibits; when a link opens a
 * workspace file, the path travels up through onOpened into the page's state and appears in the
 * line at the top. Message fills in the props that the exhibits have in common.
 */
import { useState } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantMessage, type AssistantMessageProps } from "@/agent/messages/assistant-message";
import { AssistantFileLinkResolverProvider } from "@/agent/messages/links/file-link-resolver";
import { useToast } from "@/ui/overlays/toast";
import { Exhibit, picture, StreamedText } from "./_layout";

/**
 * Names files in several ways: in code with a line after a colon, as a link with a line range, and
 * bare in a sentence. The web addresses beside them, in code, bare and through the reference [1],
 * are there to be told apart from files. The definition of [1] has to stay in the text, or that
 * link would be plain text.
 */
const answer = `The session store was reading **stale snapshots** because \`applyPage()\` ran before the gate had seen the page's first sequence. I moved the check in front of it.

What changed:

- \`src/session/page-policy.ts:12\` now refuses pages older than the *committed* sequence
- [the reducer](src/session/reducer.ts#L40-L52) keeps the record it had when nothing is new
- README.md says how, and \`https://example.com/notes\` says why

1. Start the daemon with a delay:
   \`\`\`sh
   npm run daemon -- --delay 400
   \`\`\`

2. Open a conversation and send a prompt.

| File | Lines | What it does |
| :--- | ---: | :--- |
| \`page-policy.ts\` | 42 | Decides whether a page may be applied, and why not |
| \`coverage.ts\` | 108 | Knows which sequences the device holds |

> A page that arrives late is not an error. It is simply no longer news.

### Where it stands
See the [notes][1] and https://example.com/a/very/long/path/that/has/to/break/somewhere/in/the/middle/because/it/is/longer/than/the/line for more.

[1]: https://example.com/notes`;

/**
 * Two embedded pictures, one inline and one on its own, then two that point elsewhere: a path
 * relative to the workspace and a web address.
 */
const images = `Before and after ![A blue box](${picture})

![Another](${picture})

![One of the host's](shots/missing.png)

![Nowhere](https://127.0.0.1:1/none.png)`;

const paragraph = "A paragraph with **strong** words, `code.ts` and a [link](https://example.com) in it.";
const longAnswer = Array.from({ length: 200 }, (_, block) => `${block + 1}: ${paragraph}`).join("\n\n");
/**
 * 26 characters repeated 1300 times, so 33,800 in a single paragraph.
 */
const tooLong = "No one reads all of this. ".repeat(1300);

/**
 * The props come last, so a caller can replace any default, as the streamed message does with
 * phase.
 */
function Message(props: Pick<AssistantMessageProps, "message"> & Partial<AssistantMessageProps>) {
  return (
    <AssistantMessage
      phase="complete"
      occurrenceKey="gallery"
      workspaceRoot="/w"
      serverId="s"
      client={null}
      {...props}
    />
  );
}

/**
 * The phase turns to complete together with the last of the text, on the same mounted message.
 */
function StreamedMessage({ text }: { text: string }) {
  return (
    <StreamedText text={text}>
      {(shown, isComplete) => <Message message={shown} phase={isComplete ? "complete" : "streaming"} />}
    </StreamedText>
  );
}

function Messages({ onOpened }: { onOpened: (path: string) => void }) {
  const toast = useToast();
  return (
    <AssistantFileLinkResolverProvider
      serverId="s"
      workspaceRoot="/w"
      toast={toast}
      onOpenWorkspaceFile={({ path, lineStart }) => onOpened(lineStart ? `${path}, line ${lineStart}` : path)}
    >
      <Exhibit title="An answer">
        <Message message={answer} />
      </Exhibit>
      <Exhibit title="Images">
        <Message message={images} />
      </Exhibit>
      <Exhibit title="An answer that streams in">
        <StreamedMessage text={answer} />
      </Exhibit>
      <Exhibit title="200 blocks">
        <StreamedMessage text={longAnswer} />
      </Exhibit>
      <Exhibit title="Too long">
        <Message message={tooLong} />
      </Exhibit>
    </AssistantFileLinkResolverProvider>
  );
}

export default function MessagesPage() {
  const [opened, setOpened] = useState("nothing yet");
  return (
    <>
      <Text style={styles.opened}>{`Opened: ${opened}`}</Text>
      <Messages onOpened={setOpened} />
    </>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ opened: { color: colors.foregroundMuted } }));
