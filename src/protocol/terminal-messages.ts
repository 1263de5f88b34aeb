/*
 * Defines the messages about terminals between client and daemon: listing, creating, renaming,
 * killing and capturing them, and watching one live. Requests that expect an answer carry a
 * `requestId` that the answer repeats, while pushes arrive unasked. For a live view the client
 * subscribes, gets a slot, and sends keys, sizes and mouse events back as `terminal_input`. The
 * field schemas at the top are shared, so a change to one reaches every message that uses it. The
 * two arrays at the end sort the messages by direction, as seen from the daemon.
 */
import { z } from "zod";
import { push, request, response } from "./message.ts";
import { recordList } from "./record-list.ts";
import { TERMINAL_ACTIVITY_ATTENTION_REASONS, TerminalInfoSchema } from "./terminal-records.ts";

const terminalId = z.string();
const workspaceId = z.string().optional();
const subscriptionId = z.string().optional();
/**
 * Nullable but not optional: an answer has to say null when nothing failed, and one without the
 * key is refused.
 */
const error = z.string().nullable();
/**
 * May be left out as a whole, but not by halves: `{ rows: 24 }` fails, and so does `{ rows: 0,
 * cols: 80 }`.
 */
const size = z.object({ rows: z.int().min(1), cols: z.int().min(1) }).optional();

export const ListTerminalsRequestSchema = request("list_terminals_request", {
  cwd: z.string().optional(),
  workspaceId,
});
/**
 * A record may lack its `cwd` here, though `TerminalInfoSchema` by itself requires it.
 */
export const ListTerminalsResponseSchema = response("list_terminals_response", {
  cwd: z.string().optional(),
  terminals: recordList(TerminalInfoSchema.partial({ cwd: true })),
});

/** Answered by a "terminals_changed" with the request's id; more of them follow. */
export const SubscribeTerminalsRequestSchema = z.object({
  type: z.literal("subscribe_terminals_request"),
  requestId: z.string().optional(),
  cwd: z.string(),
  workspaceId,
});
/**
 * Names the subscription by `cwd` and `workspaceId`, the same pair that the subscribing request
 * sends. Without a `requestId` there is nothing for an answer to refer to.
 */
export const UnsubscribeTerminalsRequestSchema = z.object({
  type: z.literal("unsubscribe_terminals_request"),
  cwd: z.string(),
  workspaceId,
});
/** The whole list of a directory, every time. */
export const TerminalsChangedSchema = push("terminals_changed", {
  subscriptionId,
  requestId: z.string().optional(),
  workspaceId,
  cwd: z.string(),
  terminals: recordList(TerminalInfoSchema.omit({ cwd: true })),
});

export const CreateTerminalRequestSchema = request("create_terminal_request", {
  cwd: z.string(),
  workspaceId,
  name: z.string().optional(),
  /** The agent that the terminal belongs to. */
  agentId: z.string().optional(),
  /** In place of the default shell. */
  command: z.string().optional(),
  args: z.array(z.string()).optional(),
  size,
});
/**
 * The schema doesn't tie `terminal` to `error`, so check `terminal` for null before using it.
 */
export const CreateTerminalResponseSchema = response("create_terminal_response", {
  terminal: TerminalInfoSchema.nullable(),
  error,
});

export const RenameTerminalRequestSchema = request("terminal.rename.request", { terminalId, title: z.string() });
export const RenameTerminalResponseSchema = response("terminal.rename.response", { success: z.boolean(), error });

export const KillTerminalRequestSchema = request("kill_terminal_request", { terminalId });
/**
 * Carries no error text: `success` alone tells whether it worked.
 */
export const KillTerminalResponseSchema = response("kill_terminal_response", { terminalId, success: z.boolean() });

/**
 * `start` and `end` have no lower bound, so negative numbers pass. When `stripAnsi` is absent the
 * parse fills in true, and the code behind it needs no default of its own.
 */
export const CaptureTerminalRequestSchema = request("capture_terminal_request", {
  terminalId,
  start: z.int().optional(),
  end: z.int().optional(),
  stripAnsi: z.boolean().default(true),
});
export const CaptureTerminalResponseSchema = response("capture_terminal_response", {
  terminalId,
  lines: z.array(z.string()),
  /** Of the terminal's whole buffer. */
  totalLines: z.int().min(0),
});

// One terminal's live output: after the answer it comes in binary frames that carry the slot's number.

/** What to send again of what the terminal already shows. */
export const TerminalRestoreSchema = z.object({
  mode: z.enum(["live", "visible-snapshot", "full-snapshot"]),
  scrollbackLines: z.int().min(0).optional(),
  size,
});
export type TerminalRestore = z.infer<typeof TerminalRestoreSchema>;

export const SubscribeTerminalRequestSchema = request("subscribe_terminal_request", {
  terminalId,
  restore: TerminalRestoreSchema.optional(),
});
/**
 * The payload takes one of two forms. Success needs a null `error` and a slot from 0 to 255, which
 * fits in one byte; failure needs a text as `error`. So `{ slot: 256, error: null }` matches
 * neither, and a slot sent along with an error text is stripped.
 */
export const SubscribeTerminalResponseSchema = z.object({
  type: z.literal("subscribe_terminal_response"),
  payload: z.union([
    z.object({
      requestId: z.string(),
      terminalId,
      slot: z.int().min(0).max(255),
      subscriptionId,
      error: z.null(),
    }),
    z.object({ requestId: z.string(), terminalId, error: z.string() }),
  ]),
});
export const UnsubscribeTerminalRequestSchema = z.object({
  type: z.literal("unsubscribe_terminal_request"),
  terminalId,
});
/** The process ended, or the stream failed with `error`. */
export const TerminalStreamExitSchema = push("terminal_stream_exit", {
  subscriptionId,
  terminalId,
  error: z.string().optional(),
});

/**
 * Sizes and mouse positions are plain numbers, without the bounds that `size` sets for a new
 * terminal. A resize to 0 rows passes, so whoever applies it has to cope with zero, negative and
 * fractional values.
 */
export const TerminalInputEventSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("input"), data: z.string() }),
  z.object({
    type: z.literal("resize"),
    rows: z.number(),
    cols: z.number(),
    /** "claim" makes this client's size the terminal's own. */
    intent: z.enum(["claim", "update"]).optional(),
  }),
  z.object({
    type: z.literal("mouse"),
    row: z.number(),
    col: z.number(),
    button: z.number(),
    action: z.enum(["down", "up", "move"]),
  }),
]);
export type TerminalInputEvent = z.infer<typeof TerminalInputEventSchema>;
/**
 * The event sits in `message` because both levels have a `type`: "terminal_input" outside and,
 * say, "resize" inside.
 */
export const TerminalInputSchema = z.object({
  type: z.literal("terminal_input"),
  terminalId,
  message: TerminalInputEventSchema,
});

/**
 * `reason` is strict here: an unknown word fails the whole message, whereas
 * `TerminalActivitySchema` reads one as null.
 */
export const TerminalAttentionRequiredSchema = push("terminal_attention_required", {
  subscriptionId,
  serverId: z.string().optional(),
  terminalId,
  cwd: z.string(),
  workspaceId,
  reason: z.enum(TERMINAL_ACTIVITY_ATTENTION_REASONS),
  title: z.string(),
  body: z.string(),
  shouldNotify: z.boolean(),
});

/**
 * From client to daemon. `as const` keeps a tuple in which each schema has its own type, so that a
 * union built from it can still infer every message.
 */
export const terminalInboundMessages = [
  ListTerminalsRequestSchema,
  SubscribeTerminalsRequestSchema,
  UnsubscribeTerminalsRequestSchema,
  CreateTerminalRequestSchema,
  RenameTerminalRequestSchema,
  KillTerminalRequestSchema,
  CaptureTerminalRequestSchema,
  SubscribeTerminalRequestSchema,
  UnsubscribeTerminalRequestSchema,
  TerminalInputSchema,
] as const;

/**
 * From daemon to client.
 */
export const terminalOutboundMessages = [
  ListTerminalsResponseSchema,
  TerminalsChangedSchema,
  CreateTerminalResponseSchema,
  RenameTerminalResponseSchema,
  KillTerminalResponseSchema,
  CaptureTerminalResponseSchema,
  SubscribeTerminalResponseSchema,
  TerminalStreamExitSchema,
  TerminalAttentionRequiredSchema,
] as const;
