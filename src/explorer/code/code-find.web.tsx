/*
 * Lays a find bar over a CodeView and keeps the query in two places: React state for what the bar
 * shows, CodeMirror's search state for what is matched and marked. Opening the bar and typing in
 * either field go through ask, which hands the query to the view and counts again. While the bar
 * is open, the view's changed listeners also recount after edits and cursor moves.
 */
import {
  closeSearchPanel,
  findNext,
  findPrevious,
  getSearchQuery,
  openSearchPanel,
  replaceAll,
  replaceNext,
  SearchQuery,
  setSearchQuery,
} from "@codemirror/search";
import type { EditorState } from "@codemirror/state";
import type { Command } from "@codemirror/view";
import { useEffect, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { PaneFind, type PaneFindHandle } from "@/ui/pane-find/pane-find";
import { useFindShortcut } from "@/ui/pane-find/use-find-shortcut";
import { useStableEvent } from "@/ui/use-stable-event";
import type { CodeView } from "./code-view";

/**
 * Bounds the walk through a long file, as it is repeated on cursor moves. A total of "1000+" means
 * 1000 or more.
 */
const MOST_COUNTED = 1000;

interface Matches {
  count: number;
  /** The selected one, from 1; 0 when none is. */
  current: number;
}

const none: Matches = { count: 0, current: 0 };

/**
 * A match is current only if the main selection covers it exactly, as findNext leaves it. With
 * matches at 0-3 and 10-13 and the latter selected, this gives count 2, current 2; a bare cursor
 * gives current 0.
 */
function countMatches(state: EditorState): Matches {
  const query = getSearchQuery(state);
  if (!query.valid) return none;
  const { from, to } = state.selection.main;
  const cursor = query.getCursor(state);
  const matches = { ...none };
  for (let next = cursor.next(); !next.done && matches.count < MOST_COUNTED; next = cursor.next()) {
    matches.count += 1;
    if (next.value.from === from && next.value.to === to) matches.current = matches.count;
  }
  return matches;
}

/** The find bar over a file's text. */
export function CodeFind({ code, canReplace, active }: { code: CodeView; canReplace: boolean; active: boolean }) {
  const { t } = useTranslation();
  const { view } = code;
  const widget = useRef<PaneFindHandle>(null);
  const [isOpen, setOpen] = useState(false);
  const [search, setSearch] = useState("");
  const [replacement, setReplacement] = useState("");
  const [matches, setMatches] = useState(none);
  const count = useStableEvent(() => setMatches(countMatches(view.state)));
  useEffect(() => (isOpen ? code.changed.add(count) : undefined), [code, isOpen, count]);

  // Opening the panel can take the selected text as its query, so ask comes after it and puts the
  // bar's own back. In an open bar this only moves the focus there and asks again.
  const open = useStableEvent((): boolean => {
    openSearchPanel(view);
    ask(search, replacement);
    setOpen(true);
    widget.current?.focus();
    return true;
  });
  useFindShortcut(active, open);

  function ask(text: string, replace: string): void {
    view.dispatch({ effects: setSearchQuery.of(new SearchQuery({ search: text, replace, literal: true })) });
    // A new query changes neither text nor selection, so the changed listeners stay silent and the
    // count must be asked for here.
    count();
  }
  // With "ca" selected at 4-6, typing "t" first puts the cursor back to 4, so that findNext can
  // select "cat" at 4-7 and not skip it.
  function find(text: string): void {
    setSearch(text);
    ask(text, replacement);
    // What is found already grows with the query.
    view.dispatch({ selection: { anchor: view.state.selection.main.from } });
    if (text) findNext(view);
  }
  const run = (command: Command) => () => void command(view);

  if (!isOpen) return null;
  const total = `${matches.count}${matches.count === MOST_COUNTED ? "+" : ""}`;
  const position = matches.current
    ? t("paneFind.position", { current: matches.current, total })
    : t("paneFind.total", { total });
  const status = matches.count > 0 ? position : t("paneFind.noMatches");
  return (
    <View
      pointerEvents="box-none"
      style={styles.overlay}
      onLayout={({ nativeEvent: { layout } }) => {
        // In a hidden panel nothing has a height.
        if (layout.height > 0) code.leaveRoom(layout.height);
      }}
    >
      <PaneFind
        ref={widget}
        query={search}
        status={search && status}
        canNavigate={matches.count > 0}
        onQueryChange={find}
        onNext={run(findNext)}
        onPrevious={run(findPrevious)}
        onClose={() => {
          closeSearchPanel(view);
          code.leaveRoom(0);
          setOpen(false);
          code.focus();
        }}
        {...(canReplace && {
          replace: {
            value: replacement,
            onChange(text: string) {
              // The new text goes to ask directly, since replacement holds the old one until the
              // next render.
              setReplacement(text);
              ask(search, text);
            },
            onReplace: run(replaceNext),
            onReplaceAll: run(replaceAll),
          },
        })}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ spacing }) => ({
  overlay: { position: "absolute", top: 0, right: 0, left: 0, zIndex: 30, alignItems: "flex-end", padding: spacing[2] },
}));
