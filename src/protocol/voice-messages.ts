import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { envelope, push, response } from "./message.ts";

// Audio always travels as base64. Clients record and name it "audio/pcm;rate=16000;bits=16".

const audio = z.string();
const format = z.string();
const reasonCode = z.string().optional();
/** The speech models that the host lacks. */
const missingModelIds = z.array(z.string()).optional();
/** A recording that the host kept. */
const debugRecordingPath = z.string().optional();

// Voice mode: a spoken conversation with one agent.

export const SetVoiceModeMessageSchema = z.object({
  type: z.literal("set_voice_mode"),
  enabled: z.boolean(),
  agentId: z.string().optional(),
  requestId: z.string().optional(),
});
export const SetVoiceModeResponseMessageSchema = response("set_voice_mode_response", {
  enabled: z.boolean(),
  agentId: z.string().nullable(),
  accepted: z.boolean(),
  error: z.string().nullable(),
  reasonCode,
  retryable: z.boolean().optional(),
  missingModelIds,
});

export const VoiceAudioChunkMessageSchema = z.object({
  type: z.literal("voice_audio_chunk"),
  audio,
  format,
  isLast: z.boolean(),
});
export const VoiceInputStateMessageSchema = push("voice_input_state", { isSpeaking: z.boolean() });
export const TranscriptionResultMessageSchema = response("transcription_result", {
  text: z.string(),
  language: z.string().optional(),
  duration: z.number().optional(),
  avgLogprob: z.number().optional(),
  isLowConfidence: z.boolean().optional(),
  byteLength: z.number().optional(),
  format: z.string().optional(),
  debugRecordingPath,
});

/** Chunks of one `groupId` are one clip, whole once its last chunk is there; without one, a chunk is a clip. */
export const AudioOutputMessageSchema = push("audio_output", {
  audio,
  /** "pcm" is 24 kHz with 16 bits, "mp3" is MPEG audio, any other word a subtype of "audio/". */
  format,
  id: z.string(),
  isVoiceMode: z.boolean(),
  groupId: z.string().optional(),
  chunkIndex: z.int().min(0).optional(),
  isLastChunk: z.boolean().optional(),
});
export type AudioOutput = z.infer<typeof AudioOutputMessageSchema>["payload"];
/** Owed for every chunk, also for one that was not wanted or failed to play. */
export const AudioPlayedMessageSchema = z.object({ type: z.literal("audio_played"), id: z.string() });
export const AbortRequestMessageSchema = z.object({ type: z.literal("abort_request") });

// Dictation: one recording sent in numbered chunks, and its text.

const dictationId = z.string();

export const DictationStreamStartMessageSchema = z.object({
  type: z.literal("dictation_stream_start"),
  dictationId,
  format,
});
export const DictationStreamChunkMessageSchema = z.object({
  type: z.literal("dictation_stream_chunk"),
  dictationId,
  seq: z.int().min(0),
  audio,
  format,
});
export const DictationStreamFinishMessageSchema = z.object({
  type: z.literal("dictation_stream_finish"),
  dictationId,
  /** The `seq` of the last chunk. */
  finalSeq: z.int().min(0),
});
export const DictationStreamCancelMessageSchema = z.object({
  type: z.literal("dictation_stream_cancel"),
  dictationId,
});

export const DictationStreamAckMessageSchema = push("dictation_stream_ack", {
  dictationId,
  /** Everything up to this chunk has arrived; -1 stands for the start. */
  ackSeq: z.int(),
});
export const DictationStreamPartialMessageSchema = push("dictation_stream_partial", {
  dictationId,
  /** All of the text so far. */
  text: z.string(),
});
export const DictationStreamFinishAcceptedMessageSchema = push("dictation_stream_finish_accepted", {
  dictationId,
  /** The most that the daemon expects to need. */
  timeoutMs: z.int().min(1),
});
export const DictationStreamFinalMessageSchema = push("dictation_stream_final", {
  dictationId,
  text: z.string(),
  debugRecordingPath,
});
export const DictationStreamErrorMessageSchema = push("dictation_stream_error", {
  dictationId,
  error: z.string(),
  retryable: z.boolean(),
  reasonCode,
  missingModelIds,
  debugRecordingPath,
});

// What the daemon tells besides.

export const AssistantChunkMessageSchema = push("assistant_chunk", { chunk: z.string() });

export const ActivityLogPayloadSchema = z.object({
  subscriptionId: z.string().optional(),
  id: z.string(),
  timestamp: z.union([z.string(), z.number()]).pipe(z.coerce.date()),
  type: z.enum(["transcript", "assistant", "tool_call", "tool_result", "error", "system"]),
  content: z.string(),
  /** `voiceAbortFailed` true marks the error of a voice turn that could not be aborted. */
  metadata: JsonObjectSchema.optional(),
});
export type ActivityLogEntry = z.infer<typeof ActivityLogPayloadSchema>;
export const ActivityLogMessageSchema = envelope("activity_log", ActivityLogPayloadSchema);

/** A document that the agent made. */
export const ArtifactMessageSchema = push("artifact", {
  type: z.enum(["markdown", "diff", "image", "code"]),
  id: z.string(),
  title: z.string(),
  content: z.string(),
  isBase64: z.boolean(),
});

export const voiceInboundMessages = [
  SetVoiceModeMessageSchema,
  VoiceAudioChunkMessageSchema,
  AudioPlayedMessageSchema,
  AbortRequestMessageSchema,
  DictationStreamStartMessageSchema,
  DictationStreamChunkMessageSchema,
  DictationStreamFinishMessageSchema,
  DictationStreamCancelMessageSchema,
] as const;

export const voiceOutboundMessages = [
  SetVoiceModeResponseMessageSchema,
  VoiceInputStateMessageSchema,
  TranscriptionResultMessageSchema,
  AudioOutputMessageSchema,
  DictationStreamAckMessageSchema,
  DictationStreamPartialMessageSchema,
  DictationStreamFinishAcceptedMessageSchema,
  DictationStreamFinalMessageSchema,
  DictationStreamErrorMessageSchema,
  AssistantChunkMessageSchema,
  ActivityLogMessageSchema,
  ArtifactMessageSchema,
] as const;
