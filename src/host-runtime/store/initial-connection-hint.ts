import { z } from "zod";
import { isWeb } from "@/device/is-web";

const HintSchema = z.object({ listen: z.string().trim().min(1), useTls: z.boolean().default(false) });

/** Where the daemon listens that has served the page. */
export type InitialDaemonConnectionHint = z.infer<typeof HintSchema>;

/** What the page that holds the app says of its daemon; null when it says nothing. */
export function readInitialDaemonConnectionHint({ isWebRuntime = isWeb } = {}): InitialDaemonConnectionHint | null {
  const { __RUVAK_INITIAL_DAEMON_CONNECTION__: hint } = globalThis as { __RUVAK_INITIAL_DAEMON_CONNECTION__?: unknown };
  return isWebRuntime ? (HintSchema.safeParse(hint).data ?? null) : null;
}
