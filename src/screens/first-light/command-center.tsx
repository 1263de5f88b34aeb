/*
 * Lists the contributed commands in a sheet, filters them by a query and runs the one that is
 * pressed. Whether the sheet is open lives in the keyboard shortcuts store, where other components
 * can set it; the query is local to this one.
 */
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { useCommandCenterContributions } from "@/ui/commands/use-command-center-contributions";
import { Shortcut } from "@/ui/keyboard/shortcut";
import { useKeyboardShortcutsStore } from "@/ui/keyboard/use-keyboard-shortcuts-store";
import { ListRow } from "@/ui/row/list-row";
import { AdaptiveModalSheet } from "@/ui/sheets/adaptive-modal-sheet";

/** All that can be run from anywhere, in a plain list, until the real command center takes over. */
export function CommandCenter() {
  const { t } = useTranslation();
  const isOpen = useKeyboardShortcutsStore((state) => state.commandCenterOpen);
  const setOpen = useKeyboardShortcutsStore((state) => state.setCommandCenterOpen);
  const { contributions } = useCommandCenterContributions();
  const [query, setQuery] = useState("");
  // Setting state while rendering makes React render again at once. The check on the query ends
  // this after one pass, and the next opening starts without the old search.
  if (!isOpen && query) setQuery("");
  const wanted = query.trim().toLocaleLowerCase();
  // A path of "Theme" and "Dark" is titled "Theme › Dark", and typing " DARK" finds it as "dark".
  // A blank query shows just the entries that are visible "always"; a search also reaches the
  // others.
  const found = contributions
    .map(({ presentation, ...entry }) => ({
      ...entry,
      icon: presentation.icon,
      title: presentation.kind === "action" ? presentation.title : presentation.path.join(" › "),
      chord: presentation.kind === "action" ? presentation.shortcutKeys : undefined,
    }))
    .filter(({ title, keywords, visibility }) =>
      wanted ? [title, ...keywords].join(" ").toLocaleLowerCase().includes(wanted) : visibility === "always",
    );
  return (
    <AdaptiveModalSheet
      visible={isOpen}
      onClose={() => setOpen(false)}
      snapPoints={["70%"]}
      header={{
        title: t("shell.commandCenter.actions"),
        search: { onChange: setQuery, resetKey: isOpen, autoFocus: true },
      }}
    >
      <View testID="command-center-panel">
        {found.map(({ id, title, icon: Icon, chord, run }) => (
          <ListRow
            key={id}
            label={title}
            leading={Icon && <Icon size={16} />}
            trailing={<Shortcut chord={chord} />}
            hovers
            onPress={() => {
              // Closing comes first, so a command that sets the open flag itself has the last
              // word.
              setOpen(false);
              run();
            }}
          />
        ))}
      </View>
    </AdaptiveModalSheet>
  );
}
