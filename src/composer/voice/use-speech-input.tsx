import { useRef, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { toErrorMessage } from "@/base/error-message";
import type { DaemonClient } from "@/client/daemon-client";
import { useHostRuntimeAgentDirectoryStatus } from "@/host-runtime/use-host-runtime";
import { useIsDictationReady } from "@/host-runtime/voice/use-is-dictation-ready";
import { resolveVoiceUnavailableMessage } from "@/host-runtime/voice/voice-readiness";
import { useSessionStore } from "@/session/use-session-store";
import { useToast } from "@/ui/overlays/toast";
import type { TextSelection } from "@/ui/text-input/editing-text-input-props";
import { DictationOverlay } from "../dictation/dictation-overlay";
import { useDictation } from "../dictation/use-dictation";
import type { ComposerInputSnapshot } from "../message-input/composer-input-snapshot";
import type { MessageInputKeyboardAction } from "../message-input/message-input-action";
import { DictationButton } from "./dictation-button";
import { insertTranscript } from "./insert-transcript";
import { RealtimeVoiceOverlay } from "./realtime-voice-overlay";
import { useRealtimeVoice } from "./use-realtime-voice";
import { ComposerVoiceModeButton } from "./composer-voice-mode-button";

/** The message input that speech goes into, as it is now. */
export interface SpeechTarget {
  client: DaemonClient | null;
  isConnected: boolean;
  disabled: boolean;
  serverId: string | undefined;
  /** Of the spoken conversation; absent where there is no agent to talk to. */
  agentId: string | undefined;
  isAgentRunning: boolean;
  /** There is a text or something else to send. */
  hasSendableContent: boolean;
  /** A button for each way to speak is too much beside one that sends. */
  isCompact: boolean;
  getInputSnapshot: () => ComposerInputSnapshot;
  /** The owner of the text hears of it. */
  replaceText: (text: string, selection: TextSelection) => void;
  /** Does with the text what a press on the send button does. */
  send: () => void;
}

export interface SpeechInput {
  /** The field takes no typing meanwhile. */
  isDictating: boolean;
  /** The spoken conversation with this agent is on. */
  isVoiceMode: boolean;
  /** The microphone and, where there is an agent to talk to, the way to do so. */
  buttons: ReactNode;
  /** Where there is no room for both, one of these buttons stands there until there is something to send. */
  isInPlaceOfSending: boolean;
  /** What stands in the place of the input's buttons while the person speaks; nothing otherwise. */
  overlay: ReactNode;
  /** Answers false when there was nothing to do, so that the key goes on to the field. */
  runAction: (action: MessageInputKeyboardAction) => boolean;
}

/** Lets a person dictate into a message input, or talk with its agent. */
export function useSpeechInput(target: SpeechTarget): SpeechInput {
  const { client, isConnected, disabled, serverId = "", agentId, isAgentRunning } = target;
  const { t } = useTranslation();
  const toast = useToast();
  const { voice, isOn: isVoiceMode, toggle: toggleVoice } = useRealtimeVoice(target);
  const agentDirectoryStatus = useHostRuntimeAgentDirectoryStatus(serverId);
  const isReady = useIsDictationReady({ serverId, isConnected, agentDirectoryStatus });
  const unavailable = useSessionStore(({ sessions }) =>
    resolveVoiceUnavailableMessage({ serverInfo: sessions.get(serverId)?.serverInfo, mode: "dictation" }),
  );

  /** Whether the text of this dictation is sent at once. Set before the text is asked for. */
  const isToBeSent = useRef(false);
  const dictation = useDictation({
    client,
    canStart: () => isReady && !disabled && !isVoiceMode,
    canConfirm: () => client?.isConnected === true,
    onError: (error) => toast.error(toErrorMessage(error)),
    onTranscript(transcript) {
      const { text, selection } = insertTranscript(target.getInputSnapshot(), transcript);
      target.replaceText(text, selection);
      if (isToBeSent.current) target.send();
    },
  });
  const isDictating = useStore(dictation.state, ({ status }) => status === "recording" || status === "uploading");
  const isCovering = useStore(
    dictation.state,
    ({ status, isRecording, isProcessing }) => isRecording || isProcessing || status === "failed",
  );

  const start = () => {
    if (unavailable) toast.error(unavailable);
    else void dictation.startDictation();
  };
  const accept = (isSending: boolean) => {
    isToBeSent.current = isSending;
    // The recording goes on meanwhile, and nothing of it is lost.
    if (client?.isConnected) void dictation.confirmDictation();
    else toast.error(t("common.errors.daemonClientDisconnected"));
  };
  const retry = () => {
    isToBeSent.current = false;
    void dictation.retryFailedDictation();
  };
  const cancel = () => {
    if (dictation.state.getState().status === "failed") dictation.discardFailedDictation();
    else void dictation.cancelDictation();
  };

  function runAction(action: MessageInputKeyboardAction): boolean {
    const { status, isRecording, isProcessing } = dictation.state.getState();
    const isLive = isRecording && !isProcessing;
    switch (action) {
      case "send":
      case "dictation-confirm":
        if (isLive) accept(action === "send");
        return isLive;
      case "dictation-toggle":
        if (isLive) accept(false);
        // The microphone is still opening: as its button, the key gives it up.
        else if (status === "recording" && !isRecording) cancel();
        // Another start would lose what was said.
        else if (status === "failed") retry();
        else if (isVoiceMode) voice.toggleMute();
        else start();
        return true;
      case "dictation-cancel":
        if (status === "idle") return false;
        cancel();
        return true;
      case "voice-toggle":
        toggleVoice();
        return true;
      case "voice-mute-toggle":
        if (isVoiceMode) voice.toggleMute();
        return isVoiceMode;
    }
  }

  const canTalk = agentId !== undefined && !isAgentRunning;
  return {
    isDictating,
    isVoiceMode,
    isInPlaceOfSending: canTalk && target.isCompact && !target.hasSendableContent,
    buttons: (
      <>
        {/* It can be pressed too where there is a reason against it, and then says so. */}
        <DictationButton
          dictation={dictation}
          disabled={disabled || !isConnected || !(isReady || unavailable)}
          onPress={start}
        />
        {canTalk && !(target.isCompact && target.hasSendableContent) && (
          <ComposerVoiceModeButton
            isSwitching={voice.isVoiceSwitching}
            disabled={disabled || !isConnected}
            onPress={toggleVoice}
          />
        )}
      </>
    ),
    overlay: isCovering ? (
      <DictationOverlay
        state={dictation.state}
        onCancel={cancel}
        onAccept={() => accept(false)}
        onAcceptAndSend={() => accept(true)}
        onRetry={retry}
      />
    ) : isVoiceMode && voice ? (
      <RealtimeVoiceOverlay
        phase={voice.phase}
        isMuted={voice.isMuted}
        isSwitching={voice.isVoiceSwitching}
        onToggleMute={voice.toggleMute}
        onStop={toggleVoice}
      />
    ) : null,
    runAction,
  };
}
