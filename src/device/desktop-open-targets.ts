/*
 * Asks the desktop shell for the applications that can open things, and tells it to open something
 * with one. Both ways go through one lookup, which counts the bridge as present only if it can
 * list and open. Without a bridge the list is empty, while opening throws.
 */
import { z } from "zod";
import { getDesktopHost, type DesktopOpenInput } from "./desktop-bridge";

/** An application of the user's machine that opens folders and files. */
const DesktopOpenTargetSchema = z.object({
  id: z.string(),
  label: z.string(),
  /** "editor", "file-manager", or what newer shells know. */
  kind: z.string(),
  icon: z
    .discriminatedUnion("kind", [
      z.object({ kind: z.literal("image"), dataUrl: z.string() }),
      z.object({ kind: z.literal("symbol"), name: z.string() }),
    ])
    .optional()
    .catch(undefined),
});
export type DesktopOpenTarget = z.infer<typeof DesktopOpenTargetSchema>;

function getEditorBridge() {
  const { listTargets, openTarget } = getDesktopHost()?.editor ?? {};
  return listTargets && openTarget ? { listTargets, openTarget } : null;
}

export function hasDesktopOpenTargetsBridge(): boolean {
  return getEditorBridge() !== null;
}

export async function listDesktopOpenTargets(): Promise<DesktopOpenTarget[]> {
  // No bridge, null and undefined count as an empty list, but another answer that is no array
  // throws.
  const answer = z.array(z.unknown()).parse((await getEditorBridge()?.listTargets()) ?? []);
  // Entries are checked one by one: a bad one has no `data`, becomes `[]` and is dropped, so the
  // good ones beside it stay.
  return answer.flatMap((target) => DesktopOpenTargetSchema.safeParse(target).data ?? []);
}

/** Resolves when the shell has opened it. */
export async function openDesktopTarget(input: DesktopOpenInput): Promise<void> {
  const bridge = getEditorBridge();
  if (!bridge) throw new Error("Desktop editor bridge is unavailable");
  await bridge.openTarget(input);
}
