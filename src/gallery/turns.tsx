import { QueryClientProvider } from "@tanstack/react-query";
import { useEffect, useState, type ComponentProps } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { AssistantTurnFooter, LiveElapsed } from "@/agent/messages/assistant-turn-footer";
import { PlanCard } from "@/agent/messages/plan-card";
import { CompactionMarker, Notification, SpeakMessage, TodoListCard } from "@/agent/messages/timeline-notices";
import { UserMessage } from "@/agent/messages/user-message";
import { AttachmentLabel, AttachmentThumbnail } from "@/composer/pills/attachment-frame";
import { AttachmentPill } from "@/composer/pills/attachment-pill";
import { queryClient } from "@/base/query-client";
import type { DaemonClient } from "@/client/daemon-client";
import type { AgentAttachment } from "@/protocol/agent-attachments";
import type { AgentCapabilityFlags } from "@/protocol/agent-records";
import type { AttachmentMetadata } from "@/session/attachment-metadata";
import { persistAttachmentFromDataUrl } from "@/session/attachments/attachment-store";
import { sessionStore } from "@/session/session-store";
import { Button } from "@/ui/controls/button";
import { Exhibit, picture, Row } from "./_layout";

const wait = () => new Promise<void>((done) => void setTimeout(done, 2000));

/** Takes its time to go back, and fails. */
const client = {
  async rewindAgent() {
    await wait();
    throw new Error("The files have changed since.");
  },
} as unknown as DaemonClient;

sessionStore.getState().initializeSession("gallery-turns", client);

const capabilities = {
  supportsRewindConversation: true,
  supportsRewindFiles: true,
  supportsRewindBoth: true,
} as AgentCapabilityFlags;

const change = { number: 12, title: "Hand out the odd cent", url: "https://example.org/12" };
const attachments: AgentAttachment[] = [
  { type: "forge_change_request", mimeType: "application/ruvak-forge-change-request", forge: "gitlab", ...change },
  { type: "github_issue", mimeType: "application/github-issue", ...change, title: "A cent is lost when three split" },
  { type: "text", mimeType: "text/plain", text: "Dinner, 42.00", title: "Receipt" },
  { type: "uploaded_file", id: "f", fileName: "sunday.pdf", mimeType: "application/pdf", size: 9, path: "/sunday.pdf" },
  { type: "review", mimeType: "application/ruvak-review", cwd: "/split", mode: "base", comments: [] },
];

const today = Date.now() - 5 * 60_000;
const lastYear = new Date(2025, 3, 9, 14, 5);

function Message(props: Partial<ComponentProps<typeof UserMessage>>) {
  return (
    <UserMessage
      serverId="gallery-turns"
      agentId="a"
      messageId="m"
      message="Why does a cent go missing when three people split a bill?"
      timestamp={today}
      capabilities={capabilities}
      {...props}
    />
  );
}

function MessageWithImages(props: ComponentProps<typeof Message>) {
  const [images, setImages] = useState<AttachmentMetadata[]>();
  useEffect(() => {
    const ids = ["gallery-1", "gallery-2"];
    const stored = ids.map((id) => persistAttachmentFromDataUrl({ id, mimeType: "image/png", dataUrl: picture }));
    void Promise.all(stored).then(setImages);
  }, []);
  return <Message {...props} images={images} />;
}

/** What is about to be sent. */
function Pills() {
  const [image, setImage] = useState<AttachmentMetadata>();
  useEffect(() => {
    const stored = persistAttachmentFromDataUrl({ id: "gallery-3", mimeType: "image/png", dataUrl: picture });
    void stored.then(setImage);
  }, []);
  const press = {
    onOpen() {},
    onRemove() {},
    openAccessibilityLabel: "Open attachment",
    removeAccessibilityLabel: "Remove attachment",
  };
  return (
    <Row>
      {image && (
        <AttachmentPill {...press}>
          <AttachmentThumbnail metadata={image} />
        </AttachmentPill>
      )}
      <AttachmentPill {...press}>
        <AttachmentLabel icon="element" title="button.primary" subtitle="Element" />
      </AttachmentPill>
      <AttachmentPill {...press} disabled>
        <AttachmentLabel
          icon="text"
          title="A receipt with a name that is much too long for its tile.pdf"
          subtitle="PDF"
        />
      </AttachmentPill>
    </Row>
  );
}

const tasks = [
  { text: "Find where the cent goes", completed: true },
  { text: "Mend it", activeForm: "Mending it", completed: false, status: "in_progress" as const },
  { text: "Run the tests", completed: false },
  { text: "Run the tests", completed: false },
];

const plan = `Round **down**, then hand out the rest:

1. Change \`split()\` in \`src/split.js\`:

   \`\`\`js
   const rest = total - share * people.length;
   \`\`\`

2. Write a test
   - for three people
   - for none

3. Run everything once more

4. Tell Mara

Nothing else changes.`;

export default function TurnsPage() {
  const [startedAt] = useState(() => new Date(Date.now() - 58_000));
  return (
    <QueryClientProvider client={queryClient}>
      <Exhibit title="What a person says">
        <View>
          <Message />
          <Message message={"Two in a row: this is the first,"} isLastInGroup={false} />
          <Message message={"and this the second.\n\n  It has lines of its own."} isFirstInGroup={false} />
          <Message message={`A word without an end: ${"cent".repeat(60)}`} timestamp={lastYear.getTime()} />
          <Message message="On its way" isPending />
          <MessageWithImages message="What is wrong with these?" attachments={attachments} />
          <MessageWithImages message=" " />
        </View>
      </Exhibit>
      <Exhibit title="What is about to be sent">
        <Pills />
      </Exhibit>
      <Exhibit title="Below an answer">
        <AssistantTurnFooter
          getContent={() => "**Mended.**"}
          durationMs={61_000}
          completedAt={lastYear}
          onFork={wait}
        />
        <AssistantTurnFooter getContent={() => ""} durationMs={0} />
        <AssistantTurnFooter getContent={() => ""} completedAt={lastYear} />
        <AssistantTurnFooter getContent={() => ""} onFork={wait} />
        <LiveElapsed startedAt={startedAt} style={styles.elapsed} />
      </Exhibit>
      <Exhibit title="Notices">
        <View>
          <Notification level="info" message="The agent goes on with another model." />
          <Notification
            level="warning"
            message="The provider is slow today. What is asked of it may take a good deal longer than you are used to, and some of it may have to be asked again."
          />
          <Notification level="error" message="The provider refused the request." />
          <SpeakMessage message="I found the cent. Shall I mend it?" />
          <CompactionMarker status="loading" />
          <CompactionMarker status="completed" preTokens={151_000} />
          <TodoListCard items={tasks} activity={{ type: "created", count: 4 }} />
          <TodoListCard items={tasks} activity={{ type: "added", task: "Run the tests" }} />
          <TodoListCard items={tasks} activity={{ type: "started", task: "Mend it" }} />
          <TodoListCard items={[]} activity={{ type: "completed", task: "Find where the cent goes" }} />
        </View>
      </Exhibit>
      <Exhibit title="Plans">
        <View>
          <PlanCard
            text={plan}
            outcome="pending"
            description="Claude would like to go on with this."
            footer={
              <Row>
                <Button size="sm">Approve</Button>
                <Button size="sm" variant="outline">
                  Reject
                </Button>
              </Row>
            }
          />
          <PlanCard text={plan} outcome="approved" />
          <PlanCard text={plan} outcome="rejected" />
          <PlanCard text={plan} outcome="canceled" />
        </View>
      </Exhibit>
    </QueryClientProvider>
  );
}

const styles = StyleSheet.create(({ colors }) => ({ elapsed: { color: colors.foregroundMuted } }));
