import type { TextKey } from "@/i18n/i18n";
import {
  formatShortcut,
  type ShortcutDisplayChord,
  type ShortcutKeys,
  type ShortcutOs,
} from "../keyboard/format-shortcut";
import type { ShortcutHelpSection } from "./shortcut-help";

const control = ["ctrl", "control"];
/** What people call the modifiers. */
const keyNames: Record<ShortcutOs, Partial<Record<string, readonly string[]>>> = {
  mac: { mod: ["cmd", "command"], meta: ["cmd", "command"], alt: ["alt", "option"] },
  "non-mac": { mod: control, ctrl: control, meta: ["win", "windows"] },
};

/** The keys of one step under every name: "cmd K cmd+K command K command+K". */
export function shortcutSearchAliases(keys: ShortcutKeys, os: ShortcutOs): string {
  const combinations = keys.reduce<string[][]>(
    (begun, key) => begun.flatMap((names) => (keyNames[os][key] ?? [key]).map((name) => [...names, name])),
    [[]],
  );
  return combinations.flatMap((names) => [names.join(" "), names.join("+")]).join(" ");
}

/** All that someone may type to find a shortcut by its keys. */
export function shortcutSearchText(chord: ShortcutDisplayChord, os: ShortcutOs): string {
  return chord.flatMap((keys) => [keys.join(" "), formatShortcut(keys, os), shortcutSearchAliases(keys, os)]).join(" ");
}

interface FilterOptions {
  sections: readonly ShortcutHelpSection[];
  query: string;
  translate: (key: TextKey) => string;
  shortcutOs: ShortcutOs;
}

/** The shortcuts that a search finds by name, note or keys. A section found by its title stays whole. */
export function filterShortcutHelpSections({
  sections,
  query,
  translate,
  shortcutOs,
}: FilterOptions): ShortcutHelpSection[] {
  const wanted = query.trim().toLocaleLowerCase();
  if (!wanted) return [...sections];
  const isFound = (text: string) => text.toLocaleLowerCase().includes(wanted);
  return sections.flatMap((section) => {
    if (isFound(translate(section.titleKey))) return section;
    const rows = section.rows.filter(({ labelKey, noteKey, chord }) => {
      const texts = [
        translate(labelKey),
        noteKey && translate(noteKey),
        chord && shortcutSearchText(chord, shortcutOs),
      ];
      return isFound(texts.filter(Boolean).join(" "));
    });
    return rows.length > 0 ? { ...section, rows } : [];
  });
}
