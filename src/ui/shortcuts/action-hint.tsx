import { ShortcutHint } from "../keyboard/shortcut-hint";
import { useShortcutKeys } from "./use-shortcut-keys";

/** For a tooltip: what a control does, and the keys in force for it. `helpId` is its row in the list of shortcuts. */
export function ActionHint({ label, helpId }: { label: string; helpId: string | undefined }) {
  return <ShortcutHint label={label} chord={useShortcutKeys(helpId ?? null)} />;
}
