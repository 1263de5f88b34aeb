import { DEFAULT_BINDINGS, parseBindingChord, type KeyboardShortcutBinding } from "./shortcut-bindings";

/** In place of a combo: the binding has no key. */
export const UNASSIGNED_COMBO = null;

/** The person's own keys, by binding id. */
export type KeyboardShortcutOverrides = Readonly<Record<string, string | typeof UNASSIGNED_COMBO>>;

/** The binding with the person's own keys. Keys that cannot be read leave it as it is. */
export function applyOverride(
  binding: KeyboardShortcutBinding,
  overrides: KeyboardShortcutOverrides,
): KeyboardShortcutBinding {
  const override = overrides[binding.id];
  if (override === undefined) return binding;
  // Someone who sets Alt and 3 for a workspace means the other numbers too.
  const combo = binding.payload?.type === "index" ? override?.replace(/(?<=^|[+ ])[1-9]$/, "Digit") : override;
  if (!combo) return { ...binding, combo: "", parsedChord: [] };
  try {
    const { editable: _, ...when } = binding.when;
    return { ...binding, combo, when, parsedChord: parseBindingChord(combo, binding) };
  } catch {
    return binding;
  }
}

/** Each binding keeps its place, also without a key: a chord that is half pressed remembers places. */
export function buildEffectiveBindings(overrides: KeyboardShortcutOverrides): readonly KeyboardShortcutBinding[] {
  return DEFAULT_BINDINGS.map((binding) => applyOverride(binding, overrides));
}
