/*
 * Draws the composer and ties its parts together: attachments come in through the intake, text is
 * sent or queued through the submission, and keys are passed on to the input, the autocomplete or
 * the agent's cancelling. Typed text goes straight to the caller and comes back through
 * textSource, so it is not held as state here. The state kept here is whether the field has the
 * focus and whether a message is due. A message is due when it was sent while attachments were
 * still on their way; it goes out once nothing is busy, and writing on or a failed attachment
 * calls it off.
 */
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { useHostRuntimeClient, useHostRuntimeIsConnected } from "@/host-runtime/use-host-runtime";
import { useWorkspaceAttachmentsForScopes } from "@/session/workspace-attachments/use-workspace-attachments";
import { AgentControls } from "@/providers/controls/agent-controls";
import { DraftAgentControls } from "@/providers/controls/draft-agent-controls";
import { RenderProfile } from "@/rich-text/render-profile";
import { ComposerKeyboardScopeProvider, useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { focusWithRetries } from "@/ui/keyboard/focus-with-retries";
import { useKeyboardActionHandler } from "@/ui/keyboard/use-keyboard-action-handler";
import { MAX_CONTENT_WIDTH } from "@/ui/layout";
import { useToast } from "@/ui/overlays/toast";
import { useSettings } from "@/ui/settings/use-settings";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { useWorkspaceAttachmentBinding } from "./attachments/use-workspace-attachment-binding";
import { ComposerAutocompleteBinding, type AutocompleteHandle } from "./autocomplete-binding";
import type { ComposerProps } from "./composer-props";
import { ContextWindowSlot } from "./context-window-slot";
import { useComposerAttachments } from "./intake/use-composer-attachments";
import { COMPOSER_KEYBOARD_ACTIONS, dispatchComposerKeyboardAction } from "./keyboard/composer-keyboard-action";
import { ComposerCancelButton } from "./keyboard/composer-cancel-button";
import { useCancelAgent } from "./keyboard/use-cancel-agent";
import { resolveComposerInputMode } from "./message-input/composer-input-mode";
import { MessageInput } from "./message-input/message-input";
import type { MessageInputHandle } from "./message-input/message-input-handle";
import { resolveActiveSendBehavior } from "./message-input/send-actions";
import { usePluginClientSlashCommands } from "./plugins/use-plugin-client-slash-commands";
import { QueueTrack } from "./queue/queue-track";
import { useMessageSubmission } from "./submit/use-message-submission";
import { useComposerAgent, useQueuedMessages } from "./use-composer-agent";

/**
 * Where a person writes to an agent, or to one that is yet to be made. The text and what is attached to it belong to the
 * caller, who hands them in as a draft.
 */
export function Composer(props: ComposerProps) {
  // The scope has to stand above the content, because the key registration inside reads from it
  // whether this composer is the active one.
  return (
    <ComposerKeyboardScopeProvider isActiveComposer={props.isPaneFocused}>
      <RenderProfile id="ComposerContent">
        <ComposerContent {...props} />
      </RenderProfile>
    </ComposerKeyboardScopeProvider>
  );
}

/**
 * Sets up the hooks in the order in which they need each other: the workspace binding feeds the
 * submission and the intake, and the intake's state decides whether a message may go out now or
 * has to wait.
 */
function ComposerContent(props: ComposerProps) {
  const {
    serverId,
    agentId,
    attachments,
    isSubmitLoading = false,
    submitBehavior = "clear",
    inputMode = "chat",
  } = props;
  const { t } = useTranslation();
  const toast = useToast();
  // Tells which of the optional parts are shown for this input mode: autocomplete, attachments and
  // agent controls.
  const mode = resolveComposerInputMode(inputMode);
  // Empty until MessageInput has mounted and again after it has gone, so each use has to allow for
  // null. The submission and the autocomplete receive the ref itself and look into it when they
  // need it.
  const input = useRef<MessageInputHandle>(null);
  const autocomplete = useRef<AutocompleteHandle>(null);
  const frame = useRef<HostInstance>(null);
  const client = useHostRuntimeClient(serverId);
  const isConnected = useHostRuntimeIsConnected(serverId);
  const agent = useComposerAgent(props);
  const queued = useQueuedMessages(props);
  const sendBehavior = useSettings((settings) => settings.sendBehavior);
  const isCompactWindow = useIsCompactFormFactor();
  // The caller's word on the layout goes before the window's width. Focus and autofocus below go
  // by the window alone: a narrow pane in a wide window is drawn compact and still gets its focus
  // back.
  const isCompact = props.isCompactLayout ?? isCompactWindow;
  const workspace = useWorkspaceAttachmentBinding({
    normalAttachments: attachments,
    workspaceAttachments: useWorkspaceAttachmentsForScopes(props.attachmentScopeKeys),
    onOpenWorkspaceAttachment: props.onOpenWorkspaceAttachment,
  });
  // What the input shows as attached, and what the autocomplete looks at: client slash commands
  // can be executed only while this list is empty.
  const { selectedAttachments } = workspace;
  const pluginCommands = usePluginClientSlashCommands(props);
  const submission = useMessageSubmission({ ...props, input, workspace, pluginCommands });
  const cancelAgent = useCancelAgent(props);

  // Needs both: a caller that preserves the text, and a sending that is under way. A preserved
  // field is neither locked nor faded before and after that.
  const isLocked = submitBehavior === "preserve-and-lock" && isSubmitLoading;
  // The first part is the composer's own sending, the second one the caller's, for instance while
  // an agent is being made. Either keeps the next message back.
  const isSubmitting = submission.isProcessing || isSubmitLoading;

  const focusInput = useStableEvent(() => {
    const { current } = input;
    // A focus asked for before the input is there, or after it has gone, is dropped.
    if (!current) return;
    if (isWeb) focusWithRetries({ focus: current.focus, isFocused: current.isFocused });
    else current.focus();
  });
  // When a pressed control disappears, the focus goes back to the field, so that one can go on typing. On a phone that
  // would bring the keyboard up over what was chosen.
  const takeFocusBack = isWeb && !isCompactWindow ? focusInput : undefined;
  const { onFocusInput } = props;
  // Whatever the caller returns from onFocusInput becomes the cleanup of this effect, so it can
  // undo its registration there. The effect runs again only when one of the two functions changes.
  useEffect(() => onFocusInput?.(focusInput), [onFocusInput, focusInput]);
  // True from the press on a composer that is only uploading until the message goes out, the text
  // changes or an attachment fails.
  const [isSendDue, setSendDue] = useState(false);
  // The props are spread first, so that the values worked out here win over any of the same name.
  const intake = useComposerAttachments({
    ...props,
    client,
    isConnected,
    isSubmitting,
    isLocked,
    takesAttachments: mode.showAttachments,
    workspace,
    focusInput,
    takeFocusBack,
    // A message that was to carry a file must not go out by itself without it. It stays in the
    // field, and the person decides.
    onFailed: () => setSendDue(false),
  });
  // Uploads hold a message back in any case, a forge lookup only where the caller asks for it.
  // With the lookup running, no upload and the prop left out, this is false and the message can go
  // at once.
  const isAttaching = intake.isBusy || (props.waitForForgeAutoAttachOnSubmit === true && intake.isResolvingForge);
  const isBusy = isSubmitting || isAttaching;
  // Decides what a press on the loading button does. If files are uploading and a message is being
  // sent as well, isBusy is true and this is false, so the press does not mark another message as
  // due.
  const isOnlyUploading = isAttaching && !isSubmitting;
  // A message sent while files are still being attached goes out by itself when they are there.
  useEffect(() => {
    // Waits for both kinds of work. Suppose a send is pressed during an upload: isSendDue turns
    // true and the effect stops here; when the upload ends, isBusy turns false, the effect runs
    // again and gets past this line.
    if (isBusy || !isSendDue) return;
    // oxlint-disable-next-line react/set-state-in-effect -- it is over with the sending
    setSendDue(false);
    // Goes through the input's own send action, as a key does, so the text is taken from the field
    // as it is now. The mark is taken off beforehand; left on, it would send again after the next
    // busy spell.
    input.current?.runKeyboardAction("send");
  }, [isBusy, isSendDue]);
  // The composer's panel may be closed before the files are uploaded. The message then stays in its draft, and
  // without a notice nobody would know that it was not sent.
  const tellOfUnsent = useStableEvent(() => {
    // Reads the mark at the moment of the call, not as it was when the effect was set up. At the
    // first draw nothing is due yet, and a plain closure from then would never tell anyone.
    if (isSendDue) toast.error(t("composer.errors.failedToSend"));
  });
  // The function is returned and not called, which makes it the cleanup. With an unchanging
  // function that happens only when the composer unmounts.
  useEffect(() => tellOfUnsent, [tellOfUnsent]);
  const changeText = useStableEvent((text: string) => {
    // Whoever writes on is not done: half a sentence must not go out by itself.
    setSendDue(false);
    props.onChangeText(text);
  });
  // The result goes back to the keyboard dispatch, which learns from it whether there was anything
  // to stop. The focus moves only in that case.
  const handleCancelAgent = useStableEvent(() => {
    const isStopping = cancelAgent();
    // Most people say next what it should do in its place.
    if (isStopping) input.current?.focus();
    return isStopping;
  });

  // Drawn from and not just noted: it sets the priority of the key handler, and with it whether an
  // open list counts and whether Escape may cancel.
  const [isFocused, setFocused] = useState(false);
  // Losing the focus is recorded too, but only gaining it is reported to the caller as attention.
  const followFocus = useStableEvent((next: boolean) => {
    setFocused(next);
    if (next) props.onAttentionInputFocus?.();
  });
  // Shared by the controls of a draft and those of an existing agent, of which only one is drawn.
  const controls = { isCompactLayout: isCompact, onDropdownClose: takeFocusBack };
  // The focus is taken back at once, without waiting for the sending, because the pressed control
  // can vanish along with its queued message.
  const sendQueuedNow = useStableEvent((messageId: string) => {
    void submission.sendQueuedNow(messageId);
    takeFocusBack?.();
  });

  return (
    <View style={[styles.area, isLocked && styles.locked]}>
      <ComposerKeyboardRegistration
        serverId={serverId}
        agentId={agentId}
        isInputFocused={isFocused}
        handle={(action) =>
          dispatchComposerKeyboardAction(action, {
            // With no input mounted the answer is false, which means that the action was not
            // carried out.
            runInputAction: (inputAction) => input.current?.runKeyboardAction(inputAction) ?? false,
            focusInput,
            // It is in sight only while one types.
            hasOpenList: isFocused && (autocomplete.current?.isOpen() ?? false),
            // An Escape for an agent that has just gone is not for the one in its place.
            cancelAgent: () => (isFocused || props.autoFocus !== false) && handleCancelAgent(),
          })
        }
      />
      <QueueTrack messages={queued} onEdit={submission.editQueued} onSendNow={sendQueuedNow} />
      {submission.sendError && (
        <Text role="alert" style={styles.error}>
          {submission.sendError}
        </Text>
      )}
      {isSendDue && (
        <Text role="status" aria-live="polite" style={styles.waiting}>
          {t("composer.waitsForAttachments")}
        </Text>
      )}
      <View ref={frame} collapsable={false}>
        {mode.showAutocomplete && (
          <ComposerAutocompleteBinding
            ref={autocomplete}
            input={input}
            anchorRef={frame}
            textSource={props.textSource}
            serverId={serverId}
            agentId={agentId}
            draftConfig={props.commandDraftConfig}
            cwd={props.cwd}
            setUserInput={submission.setUserInput}
            onAutocompleteApplied={focusInput}
            onClientSlashCommand={props.onClientSlashCommand && submission.runClientCommand}
            canExecuteClientSlashCommand={selectedAttachments.length === 0}
            pluginClientSlashCommands={pluginCommands}
          />
        )}
        {mode.showAttachments && intake.binding}
        <RenderProfile id="MessageInput">
          <MessageInput
            ref={input}
            textSource={props.textSource}
            onChangeText={changeText}
            textReplacement={props.textReplacement}
            inputMode={inputMode}
            readOnly={props.readOnly ?? false}
            placeholder={props.placeholder ?? t(`composer.placeholders.${resolvePlaceholder(inputMode, isCompact)}`)}
            onSubmit={submission.submitAgentInput}
            onQueue={submission.queueMessage}
            defaultSendBehavior={resolveActiveSendBehavior(sendBehavior, agent.waitsForPermission)}
            isAgentRunning={agent.isRunning}
            hasExternalContent={props.hasExternalContent ?? false}
            allowEmptySubmit={props.allowEmptySubmit ?? false}
            isSubmitDisabled={isBusy}
            isSubmitLoading={isBusy}
            isOnlyUploading={isOnlyUploading}
            onSubmitLoadingPress={
              isOnlyUploading ? () => setSendDue(true) : agent.isRunning ? handleCancelAgent : undefined
            }
            submitButtonAccessibilityLabel={props.submitButtonAccessibilityLabel}
            submitButtonTestID={props.submitButtonTestID}
            submitIcon={props.submitIcon ?? "arrow"}
            submitLabel={props.submitLabel}
            disabled={isSubmitLoading}
            isEditable={!isSubmitLoading || props.takesTextMeanwhile === true}
            attachments={selectedAttachments}
            cwd={props.cwd}
            attachmentMenuItems={intake.menuItems}
            attachButtonRef={intake.attachButtonRef}
            onPasteImages={intake.storeImages}
            attachmentSlot={intake.tray}
            client={client}
            isConnected={isConnected}
            isCompactLayout={isCompact}
            voiceServerId={serverId}
            voiceAgentId={agent.isKnown ? agentId : undefined}
            autoFocus={(props.autoFocus ?? false) && !isCompactWindow}
            autoFocusKey={`${serverId}:${agentId}:${props.autoFocusKey ?? ""}`}
            onKeyPress={(event) => autocomplete.current?.onKeyPress(event) ?? false}
            onSelectionChange={() => autocomplete.current?.follow()}
            onFocusChange={followFocus}
            onHeightChange={props.onComposerHeightChange}
            leftContent={
              mode.showAgentControls &&
              (props.draftAgentControls ? (
                <DraftAgentControls {...controls} {...props.draftAgentControls} />
              ) : (
                <AgentControls serverId={serverId} agentId={agentId} {...controls} />
              ))
            }
            beforeVoiceContent={<ContextWindowSlot serverId={serverId} agentId={agentId} isCompact={isCompact} />}
            activeActionContent={
              <ComposerCancelButton
                isConnected={isConnected}
                isCancelling={agent.isCancelling}
                onPress={handleCancelAgent}
              />
            }
            inputWrapperStyle={props.inputWrapperStyle}
          />
        </RenderProfile>
        {intake.overlays}
      </View>
    </View>
  );
}

/**
 * Gives the last part of the translation key. The input mode is looked at first, so a terminal has
 * one text on every device. Otherwise only a wide layout on the web gets "desktop": a compact one
 * on the web gets "mobile", and so does every native layout.
 */
function resolvePlaceholder(inputMode: ComposerProps["inputMode"], isCompact: boolean) {
  if (inputMode === "terminal") return "terminal";
  return isWeb && !isCompact ? "desktop" : "mobile";
}

/**
 * The type of handle is taken from the hook it is passed to, so the two cannot drift apart.
 */
interface KeysProps {
  serverId: string;
  agentId: string;
  isInputFocused: boolean;
  handle: Parameters<typeof useKeyboardActionHandler>[0]["handle"];
}

/** Listens to the app's keys as long as this composer is the one they are for. */
function ComposerKeyboardRegistration({ serverId, agentId, isInputFocused, handle }: KeysProps) {
  // Turns the handler off while another composer is the active one; the registration itself stays
  // mounted.
  const { isActiveComposer } = useComposerKeyboardScope();
  // Made once, at the first draw, and kept even if the server or agent id changes later, so the
  // agent should not be read back from it. The random tail tells two composers for the same agent
  // apart; slice(2) cuts off the leading "0.", so 0.5, which is "0.i" in base 36, gives "i".
  const [handlerId] = useState(() => `message-input:${serverId}:${agentId}:${Math.random().toString(36).slice(2)}`);
  // A focused field raises the priority from 100 to 200, which sets it apart from other enabled
  // composers that listen for the same actions.
  useKeyboardActionHandler({
    handlerId,
    actions: COMPOSER_KEYBOARD_ACTIONS,
    enabled: isActiveComposer,
    priority: isInputFocused ? 200 : 100,
    handle,
  });
  return null;
}

/**
 * Both notices spread the body text last, so its values win over any of the same name before it.
 * The area takes the full width up to the content's maximum and is centred beyond that.
 */
const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  area: { width: "100%", maxWidth: MAX_CONTENT_WIDTH, alignSelf: "center", flexShrink: 1 },
  locked: { opacity: 0.6 },
  waiting: { marginBottom: spacing[2], color: colors.foregroundMuted, ...text.body },
  error: { marginBottom: spacing[2], color: colors.statusDanger, ...text.body },
}));
