/*
 * Joins text, attachments, speech and key presses into one input and hands finished submissions to
 * its owner through `onSubmit` or `onQueue`. The text lives in `useMessageText`, whose getters are
 * shared by the send handlers, the speech controls and the imperative handle, so all of them read
 * the same current text. Enter, the keyboard action, speech and the send button lead to the same
 * default send action. Speech can take over: while it is active the field is not editable, and its
 * overlay replaces the row of buttons.
 */
import { useEffect, useImperativeHandle, useLayoutEffect, useState } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isWeb } from "@/device/platform";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { focusWithRetries } from "@/ui/keyboard/focus-with-retries";
import { hasLostFocus } from "@/ui/keyboard/lost-focus";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { useStableEvent } from "@/ui/use-stable-event";
import { useSpeechInput } from "../voice/use-speech-input";
import { AttachmentMenu } from "./attachment-menu";
import { resolveComposerInputMode } from "./composer-input-mode";
import { hasFocus, isTextSelectedAbove } from "./field-on-page";
import { FocusHint } from "./focus-hint";
import { handleMessageKeyPress, type PageKeyEvent } from "./key-press";
import type { MessageInputKeyboardAction } from "./message-input-action";
import type { MessageInputProps } from "./message-input-props";
import {
  computeSendButtonState,
  resolvePrimaryActionKind,
  runAlternateSendAction,
  runDefaultSendAction,
} from "./send-actions";
import { SendButton } from "./send-button";
import { ComposerTextSurface, ReadOnlyText } from "./text-surface";
import { useMessageText } from "./use-message-text";
import { usePasteImages } from "./use-paste-images";

/** The field that a message is typed in, in one frame with its buttons. It sends nothing itself. */
export function MessageInput({ ref, ...props }: MessageInputProps) {
  const { attachments, cwd, onQueue, isAgentRunning, defaultSendBehavior, disabled, isConnected, autoFocus } = props;
  const mode = resolveComposerInputMode(props.inputMode);
  const { isActiveComposer } = useComposerKeyboardScope();
  // Decides only what Enter does: in a compact window it makes a new line. The room for speech
  // controls goes by the separate `isCompactLayout` prop.
  const isCompactWindow = useIsCompactFormFactor();
  const [isFocused, setFocused] = useState(false);
  const text = useMessageText(props);
  const { field, focus, hasText, getText, getInputSnapshot, replaceText } = text;
  // The field is looked up when asked, because the ref is empty before mounting and in read-only
  // mode, where no editable surface is rendered.
  const isInField = useStableEvent(() => hasFocus(field.current));
  const isHeldBack = useStableEvent(() => isTextSelectedAbove(field.current));

  // Serves what is drawn and whether the "send" action applies. The handlers below check again
  // with `getText()`, which they read at the time of sending.
  const hasSendableContent = hasText || attachments.length > 0 || props.hasExternalContent;
  const handleSendMessage = () => {
    const message = getText().trim();
    // Text of only spaces trims to "" and counts as no message. With no attachments and no
    // external content it goes out only if `allowEmptySubmit` is set.
    if (!message && attachments.length === 0 && !props.hasExternalContent && !props.allowEmptySubmit) return;
    props.onSubmit({ text: message, attachments, cwd });
  };
  const handleQueueMessage = () => {
    const message = getText().trim();
    // Only text or attachments can be queued; external content or `allowEmptySubmit` alone does
    // not get through here.
    if (message || attachments.length > 0) onQueue?.({ text: message, attachments, cwd });
  };
  const actions = { defaultSendBehavior, isAgentRunning, onQueue, handleSendMessage, handleQueueMessage };
  const button = computeSendButtonState(props);
  const isBlocked = props.isSubmitDisabled || props.isSubmitLoading || disabled;

  /** Where only what is attached has to come yet, the message goes when it is there. */
  function sendOrWait() {
    // Has to come before the check of `isBlocked`, which is also true while `isSubmitLoading` is
    // set. With both loading and only uploading, Enter passes the key handler's own check and ends
    // here in `onSubmitLoadingPress`, while the alternate action does nothing.
    if (props.isOnlyUploading) props.onSubmitLoadingPress?.();
    else if (!isBlocked) runDefaultSendAction(actions);
  }

  const speech = useSpeechInput({
    client: props.client,
    isConnected: props.isConnected,
    // Otherwise the keys for dictation would work where no button offers it.
    disabled: disabled || !mode.showVoice,
    serverId: props.voiceServerId,
    agentId: props.voiceAgentId,
    isAgentRunning,
    hasSendableContent,
    isCompact: props.isCompactLayout,
    getInputSnapshot,
    replaceText,
    send: sendOrWait,
  });
  // Blocks Enter, makes the field uneditable and stops pasted images for as long as it holds.
  const isSpeaking = speech.isDictating || speech.isVoiceMode;
  // Speech can be active without an overlay, so this is kept apart from `isSpeaking`. It decides
  // about the layout, the focus hint and the automatic focus.
  const isCovered = Boolean(speech.overlay);

  // The owner's `onKeyPress` is asked before any of the sending rules, so it still gets keys while
  // sending is blocked.
  const pressKey = useStableEvent((event: PageKeyEvent) =>
    handleMessageKeyPress(event, {
      isSubmitOnEnter: !isCompactWindow,
      // Whoever ends a dictation with Enter and presses it once more would send the message without what was said.
      isBlocked: (isBlocked && !props.isOnlyUploading) || isSpeaking,
      canQueue: isAgentRunning && onQueue !== undefined,
      onKeyPress: props.onKeyPress,
      getInputSnapshot,
      runDefaultAction: sendOrWait,
      // What waits goes the usual way later on, which is not the one that was meant.
      runAlternateAction: () => !isBlocked && runAlternateSendAction(actions),
    }),
  );
  const runKeyboardAction = useStableEvent((action: MessageInputKeyboardAction) => {
    // Speech comes first and may take any action, "send" included. What it leaves is refused below
    // unless it is "send" and there is something that may go out.
    if (speech.runAction(action)) return true;
    if (action !== "send" || isBlocked || !(hasSendableContent || props.allowEmptySubmit)) return false;
    runDefaultSendAction(actions);
    return true;
  });
  // The handle is replaced only when one of the listed functions changes, so an owner that keeps
  // it does not need a new one after each render.
  useImperativeHandle(
    ref,
    () => ({
      focus,
      // Does nothing when no field is mounted.
      blur: () => field.current?.blur(),
      getText,
      getInputSnapshot,
      replaceText,
      runKeyboardAction,
      isFocused: isInField,
    }),
    [field, focus, getText, getInputSnapshot, replaceText, runKeyboardAction, isInField],
  );

  usePasteImages({
    field,
    enabled: mode.showAttachments && isConnected && !disabled && !isSpeaking,
    onPasteImages: props.onPasteImages,
  });

  // Keeps the local state, which hides the focus hint, in step with what the owner hears.
  const tellFocus = useStableEvent((next: boolean) => {
    setFocused(next);
    props.onFocusChange?.(next);
  });
  // On unmounting, the owner is told that the focus is gone, so it does not go on believing in a
  // field that no longer exists.
  useEffect(() => () => tellFocus(false), [tellFocus]);

  // Picks what stands at the end of the row: "active" shows the owner's content and "send" the
  // send button. "none" shows that button disabled, unless speech has taken its place.
  const kind = resolvePrimaryActionKind({
    hasSendableContent,
    allowEmptySubmit: props.allowEmptySubmit,
    isAgentRunning,
    isLoading: props.isSubmitLoading,
  });
  // Without this callback no layout handler is attached.
  const { onHeightChange } = props;
  return (
    <View
      testID="message-input-root"
      onLayout={onHeightChange && (({ nativeEvent }) => onHeightChange(nativeEvent.layout.height))}
    >
      <View style={[styles.frame, props.readOnly && styles.readOnly, props.inputWrapperStyle]}>
        {props.attachmentSlot}
        <View>
          {props.readOnly ? (
            <ReadOnlyText textSource={props.textSource} mode={mode} />
          ) : (
            <ComposerTextSurface
              ref={field}
              initialText={text.initialText}
              placeholder={props.placeholder}
              mode={mode}
              editable={props.isEditable && !isSpeaking}
              onChangeText={text.changeText}
              onSelectionChange={text.changeSelection}
              onFocusChange={tellFocus}
              onKeyDown={pressKey}
            />
          )}
          {isWeb && !isFocused && !hasText && !props.readOnly && !isCovered && (
            <FocusHint placeholder={props.placeholder} />
          )}
        </View>
        {isCovered && <View style={styles.speech}>{speech.overlay}</View>}
        <View style={[styles.buttons, isCovered && styles.away]}>
          <View style={styles.left}>
            {mode.showAttachments && (
              <AttachmentMenu
                items={props.attachmentMenuItems}
                disabled={!isConnected || disabled}
                anchorRef={props.attachButtonRef}
              />
            )}
            {props.leftContent}
          </View>
          <View style={styles.right}>
            {props.beforeVoiceContent}
            {mode.showVoice && speech.buttons}
            {props.rightContent}
            {kind === "active" && props.activeActionContent}
            {(kind === "send" || (kind === "none" && !speech.isInPlaceOfSending)) && (
              <SendButton
                {...button}
                // It is there before the first letter, which would otherwise move all other buttons.
                isSendButtonDisabled={button.isSendButtonDisabled || kind === "none"}
                canPressLoadingButton={button.canPressLoadingButton && !props.isOnlyUploading}
                defaultSendBehavior={defaultSendBehavior}
                isAgentRunning={isAgentRunning}
                isLoading={props.isSubmitLoading}
                icon={props.submitIcon}
                text={props.submitLabel}
                label={props.submitButtonAccessibilityLabel}
                testID={props.submitButtonTestID}
                onPress={() =>
                  button.canPressLoadingButton ? props.onSubmitLoadingPress?.() : runDefaultSendAction(actions)
                }
              />
            )}
          </View>
        </View>
      </View>
      {isWeb && autoFocus && isActiveComposer && !isCovered && (
        <AutoFocus key={props.autoFocusKey} focus={focus} isFocused={isInField} isHeldBack={isHeldBack} />
      )}
    </View>
  );
}

interface AutoFocusProps {
  focus: () => void;
  isFocused: () => boolean;
  /**
   * Asked once, when the effect runs. True means that no attempt is made, so text selected in the
   * conversation stays selected.
   */
  isHeldBack: () => boolean;
}

/**
 * Brings the focus into the field when it appears: at once if the field that had it has just gone, since whoever types
 * there would lose the letters that come before the next frame.
 */
function AutoFocus({ focus, isFocused, isHeldBack }: AutoFocusProps) {
  // Runs again on each mount: a new `autoFocusKey` remounts this component, and so does the end of
  // a speech overlay, after which the field gets the focus back. What `focusWithRetries` returns
  // serves as the effect's cleanup.
  useLayoutEffect(
    () => (isHeldBack() ? undefined : focusWithRetries({ focus, isFocused, deferInitialAttempt: !hasLostFocus() })),
    [focus, isFocused, isHeldBack],
  );
  return null;
}

/**
 * The negative margins work against the frame's padding: `speech` takes spacing[2] back from the
 * spacing[3] at each side, so the two have to change together. `away` hides the buttons without
 * unmounting them, so they keep their state under an overlay.
 */
const styles = StyleSheet.create(({ colors, spacing, borderRadius, borderWidth }) => ({
  frame: {
    gap: spacing[2],
    paddingTop: spacing[3],
    paddingHorizontal: spacing[3],
    paddingBottom: spacing[2],
    borderWidth: borderWidth[1],
    borderRadius: borderRadius["2xl"],
    borderColor: colors.border,
    backgroundColor: colors.surface1,
    _web: { "_focus-within": { borderColor: colors.surface4 } },
  },
  readOnly: { borderStyle: "dotted" },
  // In the place of the buttons, as near to the frame's edges as it can be.
  speech: { marginHorizontal: -spacing[2], marginBottom: -spacing[1] },
  away: { display: "none" },
  buttons: { flexDirection: "row", flexWrap: "wrap", alignItems: "flex-end", gap: spacing[2] },
  left: {
    // So that the first icon stands below the text.
    marginLeft: -spacing[1.5],
    flexDirection: "row",
    alignItems: "center",
    // What stands in it says as much as there is room for. In the narrowest panes it has a line to itself.
    flex: 1,
    minWidth: 112,
    gap: { xs: spacing[2], md: spacing[1] },
  },
  right: { marginLeft: "auto", flexDirection: "row", alignItems: "center", gap: { xs: spacing[2], md: spacing[1.5] } },
}));
