import { z } from "zod";
import { JsonObjectSchema } from "./json-value.ts";
import { envelope, request, response } from "./message.ts";

/** What a daemon can ask of the app's browser tabs. */
export const BROWSER_AUTOMATION_COMMAND_NAMES = [
  "new_tab",
  "list_tabs",
  "close_tab",
  "resize",
  "navigate",
  "back",
  "forward",
  "reload",
  "snapshot",
  "screenshot",
  "click",
  "hover",
  "drag",
  "fill",
  "type",
  "keypress",
  "select",
  "scroll",
  "upload",
  "wait",
  "logs",
  "evaluate",
] as const;
export type BrowserAutomationCommandName = (typeof BROWSER_AUTOMATION_COMMAND_NAMES)[number];

const hostKind = z.string().min(1);

/** Travels in the hello, which an older daemon must not refuse for a command that it doesn't know. */
export const BrowserAutomationHostCapabilitySchema = z.object({ hostKind, supportedCommands: z.array(z.string()) });

export const BrowserHostRegisterRequestSchema = request("browser.host.register.request", {
  hostKind,
  supportedCommands: z.array(z.enum(BROWSER_AUTOMATION_COMMAND_NAMES)).min(1),
});
export const BrowserHostRegisterResponseSchema = response("browser.host.register.response", {
  /** Brings the requests for this host; its release ends the registration. */
  subscriptionId: z.string(),
});

const browserId = z.string();

/** The app carries out the first three itself; the rest goes to the desktop shell as it came. */
export const BrowserAutomationCommandSchema = z.discriminatedUnion("command", [
  z.object({ command: z.literal("new_tab"), args: z.object({ url: z.string().optional() }) }),
  z.object({ command: z.literal("resize"), args: z.object({ browserId, width: z.number(), height: z.number() }) }),
  z.object({ command: z.literal("close_tab"), args: z.object({ browserId }) }),
  z.object({
    command: z.enum(BROWSER_AUTOMATION_COMMAND_NAMES).exclude(["new_tab", "resize", "close_tab"]),
    args: JsonObjectSchema,
  }),
]);
export type BrowserAutomationCommand = z.infer<typeof BrowserAutomationCommandSchema>;

/** Sent by the daemon, and answered by the client. */
export const BrowserAutomationExecuteRequestSchema = request("browser.automation.execute.request", {
  agentId: z.string(),
  cwd: z.string(),
  workspaceId: z.string().optional(),
  subscriptionId: z.string().optional(),
  command: BrowserAutomationCommandSchema,
});
export type BrowserAutomationExecuteRequest = z.infer<typeof BrowserAutomationExecuteRequestSchema>;

export const BrowserAutomationExecuteResponseSchema = envelope(
  "browser.automation.execute.response",
  z.discriminatedUnion("ok", [
    z.object({ requestId: z.string(), ok: z.literal(true), result: JsonObjectSchema }),
    z.object({
      requestId: z.string(),
      ok: z.literal(false),
      error: z.object({ code: z.string(), message: z.string(), retryable: z.boolean() }),
    }),
  ]),
);
export type BrowserAutomationExecuteResponse = z.infer<typeof BrowserAutomationExecuteResponseSchema>;

export const browserInboundMessages = [
  BrowserHostRegisterRequestSchema,
  BrowserAutomationExecuteResponseSchema,
] as const;
export const browserOutboundMessages = [
  BrowserHostRegisterResponseSchema,
  BrowserAutomationExecuteRequestSchema,
] as const;
