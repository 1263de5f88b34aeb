/*
 * Turns rows of the layout into elements. `renderStreamRow` keeps one element for each row object,
 * `StreamRow` adds the spacing, the error boundary and the row's memory, and `RowContent` picks a
 * component by the item's kind. What all rows share comes from the stream owner's context rather
 * than from props, so a kept element still follows changes there. Text that is still being written
 * is read from the session, beyond what the layout holds.
 */
import { memo, useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { withComments } from "@/protocol/review-comments";
import type {
  AssistantMessageItem,
  PluginItem,
  ThoughtItem,
  ToolCallItem,
  UserMessageItem,
} from "@/session/timeline/stream-item";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import { SpokenHeading } from "@/ui/spoken-heading";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { AssistantMessage } from "../../messages/assistant-message";
import { createAssistantImageOccurrenceKey } from "../../messages/images/image-acquisitions";
import { CompactionMarker, Notification, SpeakMessage, TodoListCard } from "../../messages/timeline-notices";
import { UserMessage } from "../../messages/user-message";
import { PluginTimelineItemView } from "../../plugin-items/plugin-timeline-item-view";
import { InnerRowMemory, RowMemoryProvider, useRememberedOpen } from "../../row-memory";
import { OverviewToolCallGroupView } from "../../tool-calls/overview-tool-call-group-view";
import { ToolCall, type ToolCallProps } from "../../tool-calls/tool-call";
import type { OverviewToolCallGroup } from "../../tool-calls/tool-call-groups";
import { CompletedTurnFooterRow } from "../footers/turn-footer";
import { streamColumn } from "../layout/stream-column";
import { GAP_BETWEEN_PROMPTS } from "../layout/stream-gaps";
import type { StreamLayoutItem } from "../layout/stream-layout";
import type { AssistantMessageBlock } from "../presentation/presented-item";
import { StreamItemBoundary } from "../stream-item-boundary";
import { MissingMessages } from "./missing-messages";
import { useStreamOwner } from "./stream-owner";
import { useGrowingText, useGrownText } from "./use-grown-text";

/**
 * Held weakly, so an element can go once the layout has dropped its row. Rows must not be changed
 * in place: a changed row has to be a new object, or its old element would be returned and the
 * change would not be drawn.
 */
const elements = new WeakMap<StreamLayoutItem, ReactNode>();

/** The very same element for the same row, so that React does not look into it again. Null: nothing to draw. */
export function renderStreamRow(row: StreamLayoutItem | undefined): ReactNode {
  if (!row) return null;
  if (!elements.has(row)) elements.set(row, <StreamRow row={row} />);
  return elements.get(row);
}

/** One row of a conversation, with the space below it and the footer of the answer that it ends. */
const StreamRow = memo(function StreamRow({ row }: { row: StreamLayoutItem }) {
  // Only the content stands within the boundary and the row's memory; the footer and the notice of
  // missing messages come after both. `missingAfter` is compared with null, so a falsy value would
  // still show the notice.
  const { item, phase, gapBelow, completedFooter, missingAfter } = row;
  const { memory } = useStreamOwner();
  return (
    <View
      style={[
        styles.row,
        item.kind === "user_message" && gapBelow === GAP_BETWEEN_PROMPTS && styles.followed,
        inlineDynamicStyle({ paddingBottom: gapBelow }),
      ]}
    >
      <StreamItemBoundary item={item} phase={phase}>
        <RowMemoryProvider memory={memory} rowId={item.id}>
          <RowContent row={row} />
        </RowMemoryProvider>
      </StreamItemBoundary>
      {completedFooter && <CompletedTurnFooterRow host={completedFooter} />}
      {missingAfter !== null && <MissingMessages after={missingAfter} />}
    </View>
  );
});

/**
 * There is no default case: a kind that is not listed here draws nothing.
 */
function RowContent({ row }: { row: StreamLayoutItem }) {
  const { item } = row;
  switch (item.kind) {
    case "user_message":
      // The size of the gap is what tells that another prompt comes next. `StreamRow` makes the
      // same comparison for its `followed` style, so the two have to change together.
      return <PersonsMessage item={item} isFollowed={row.gapBelow === GAP_BETWEEN_PROMPTS} />;
    case "assistant_message":
      return <AgentsText item={item} row={row} />;
    case "thought":
      return <ThoughtSlot item={item} />;
    case "tool_call":
      // A tool call item is either a single call or a whole run of calls under `group`.
      return "group" in item ? <ToolCallGroup group={item.group} /> : <SingleToolCall item={item} />;
    case "todo_list":
      return <TodoListCard items={item.items} activity={item.activity} />;
    case "notification":
      return <Notification level={item.level} message={item.message} />;
    case "compaction":
      return <CompactionMarker status={item.status} trigger={item.trigger} preTokens={item.preTokens} />;
    case "plugin":
      return <PluginItemRow item={item} />;
  }
}

function PluginItemRow({ item }: { item: PluginItem }) {
  const { serverId, agentId } = useStreamOwner();
  return <PluginTimelineItemView serverId={serverId} agentId={agentId} item={item} />;
}

function PersonsMessage({ item, isFollowed }: { item: UserMessageItem; isFollowed: boolean }) {
  const { serverId, agentId, capabilities, pendingMessageIds } = useStreamOwner();
  // A message without a `clientMessageId` never counts as pending. One that has it is pending for
  // as long as the owner's set contains that id.
  const { clientMessageId, messageId, text, images, attachments, timestamp } = item;
  const { t } = useTranslation();
  return (
    <>
      <SpokenHeading>{t("agentStream.spoken.person")}</SpokenHeading>
      <UserMessage
        serverId={serverId}
        agentId={agentId}
        messageId={messageId}
        // Its own text has the comments only once the host has told of the message, and never with older hosts.
        message={withComments(text, attachments)}
        images={images}
        attachments={attachments}
        timestamp={timestamp.getTime()}
        isLastInGroup={!isFollowed}
        capabilities={capabilities}
        isPending={clientMessageId !== undefined && pendingMessageIds.has(clientMessageId)}
      />
    </>
  );
}

/**
 * `useGrowingText` gives a plain string for settled text and otherwise an object that
 * `AssistantMessage` reads by itself. New words therefore do not draw this component again, unlike
 * those of a thought.
 */
function AgentsText({ item, row }: { item: AssistantMessageItem | AssistantMessageBlock; row: StreamLayoutItem }) {
  const { serverId, agentId, client, cwd } = useStreamOwner();
  const { t } = useTranslation();
  // A compact top means that this text continues the one above. The spoken heading is left out
  // then, so that an answer split into several rows is announced once, at its first row.
  const goesOn = row.assistantSpacing === "compactTop" || row.assistantSpacing === "compactBoth";
  return (
    <>
      {!goesOn && <SpokenHeading>{t("agentStream.spoken.agent")}</SpokenHeading>}
      <AssistantMessage
        message={useGrowingText(item)}
        linkDefinitions={"linkDefinitions" in item ? item.linkDefinitions : ""}
        phase={row.phase}
        spacing={row.assistantSpacing}
        occurrenceKey={createAssistantImageOccurrenceKey({ agentId, itemId: item.id })}
        workspaceRoot={cwd.trim()}
        serverId={serverId}
        client={client}
      />
    </>
  );
}

/**
 * A thought borrows the look of a tool call named "thinking", with its text as the arguments.
 * `useGrownText` returns a string, so each addition draws the slot again. Any status but "ready"
 * shows as still executing. With `autoExpandReasoning` the thought starts out expanded and is kept
 * inline.
 */
function ThoughtSlot({ item }: { item: ThoughtItem }) {
  const { autoExpandReasoning } = useStreamOwner();
  return (
    <ToolCall
      toolName="thinking"
      args={useGrownText(item)}
      status={item.status === "ready" ? "completed" : "executing"}
      defaultExpanded={autoExpandReasoning}
      forceInline={autoExpandReasoning}
    />
  );
}

/**
 * Only these parts of the look are for the caller to set; the rest comes from the item and the
 * stream owner.
 */
interface SingleToolCallProps extends Pick<
  ToolCallProps,
  "maxDetailHeight" | "disableOuterSpacing" | "isLastInSequence"
> {
  item: ToolCallItem;
}

function SingleToolCall({ item, ...look }: SingleToolCallProps) {
  const { cwd, openFilePath } = useStreamOwner();
  const { name, error, status, detail, metadata } = item.payload.data;
  // Only a "speak" call whose input is a plain text that is not blank is drawn as speech. Any
  // other falls through to the usual card. Of the look, speech takes the outer spacing alone.
  if (name === "speak" && detail.type === "unknown" && typeof detail.input === "string" && detail.input.trim())
    return <SpeakMessage message={detail.input} disableOuterSpacing={look.disableOuterSpacing} />;
  return (
    <ToolCall
      toolName={name}
      status={status}
      detail={detail}
      error={error}
      cwd={cwd}
      metadata={metadata}
      onOpenFilePath={openFilePath}
      {...look}
    />
  );
}

function ToolCallGroup({ group }: { group: OverviewToolCallGroup }) {
  const isCompact = useIsCompactFormFactor();
  // False while the panel is kept but not shown, which closes an open sheet below.
  const isInSight = useRetainedPanelActive();
  const [isUnfolded, setUnfolded] = useRememberedOpen(false);
  // Whether the sheet is open is not remembered as `isUnfolded` is. A sheet covers the window, so none may open by
  // itself because the window has become narrow or its row was scrolled back into view.
  const [isSheetOpen, setSheetOpen] = useState(false);
  // Setting state while drawing makes React start this component over before it draws the
  // children, so the sheet is not seen for a moment in the wrong place. The condition is false the
  // second time, which ends the loop. The sheet is closed, not just hidden: widening the window
  // and narrowing it again leaves it shut.
  if (isSheetOpen && !(isCompact && isInSight)) setSheetOpen(false);
  // Each form has its own state. A group unfolded in a wide window shows no sheet once the window
  // is narrow, and is unfolded again when it is wide.
  const [isOpen, setOpen] = isCompact ? [isSheetOpen, setSheetOpen] : [isUnfolded, setUnfolded];
  // `latest` is compared by identity, so it has to be one of the objects in `calls` for the end of
  // the sequence to be marked. The calls are drawn only while the group is open, and each has an
  // `InnerRowMemory` under its own id, apart from the group's row.
  const { calls, latest } = group.run;
  return (
    <OverviewToolCallGroupView group={group} expanded={isOpen} onExpandedChange={(_, next) => setOpen(next)}>
      {isOpen &&
        calls.map((call) => (
          <InnerRowMemory key={call.id} rowId={call.id}>
            <SingleToolCall
              item={call}
              maxDetailHeight={200}
              isLastInSequence={call === latest}
              disableOuterSpacing={false}
            />
          </InnerRowMemory>
        ))}
    </OverviewToolCallGroupView>
  );
}

const styles = StyleSheet.create({
  row: streamColumn,
  // What can be done to the message reaches over the top of the next one.
  followed: { _web: { "_is(:hover, :focus-within, :has([aria-busy=true]))": { zIndex: 1 } } },
});
