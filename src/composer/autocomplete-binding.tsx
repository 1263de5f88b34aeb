/*
 * Follows the text and the caret of a composer and shows a list of completions while a command or
 * a file mention is being typed. A change starts a timer, after which `look` reads the input and
 * puts its snapshot into a small store; that draws `AgentAutocomplete`. Keys go the other way: the
 * outer handle passes them on to the handle of the mounted list.
 */
import { useEffect, useImperativeHandle, useRef, useState, type Ref, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { AutocompletePopover } from "@/ui/autocomplete/autocomplete-popover";
import { useComposerKeyboardScope } from "@/ui/keyboard/composer-keyboard-scope";
import { useStableEvent } from "@/ui/use-stable-event";
import { findActiveFileMention, findActiveSlashCommand } from "./autocomplete/typed-references";
import { useAgentAutocomplete, type AgentAutocompleteParams } from "./autocomplete/use-agent-autocomplete";
import type { ComposerInputSnapshot, ComposerKeyPress } from "./message-input/composer-input-snapshot";
import type { MessageInputHandle } from "./message-input/message-input-handle";
import type { TextSource } from "./message-input/text-source";

export interface AutocompleteHandle {
  /** To be told of every change of the caret. */
  follow: () => void;
  /** Answers true when the key was for the list. */
  onKeyPress: (event: ComposerKeyPress) => boolean;
  isOpen: () => boolean;
}

/**
 * `userInput` and `cursorIndex` are left out because the list takes both from one snapshot, so
 * they fit each other.
 */
interface Props extends Omit<AgentAutocompleteParams, "userInput" | "cursorIndex"> {
  ref: Ref<AutocompleteHandle>;
  input: RefObject<MessageInputHandle | null>;
  textSource: TextSource;
  anchorRef: RefObject<HostInstance | null>;
}

/** The text while a command or a file is being typed; null otherwise. */
function findTypedReference(snapshot: ComposerInputSnapshot | undefined): ComposerInputSnapshot | null {
  if (!snapshot) return null;
  const typed = { text: snapshot.text, cursorIndex: snapshot.selection.start };
  return findActiveFileMention(typed) || findActiveSlashCommand(typed) ? snapshot : null;
}

/** Completes commands and files as they are typed. Other typing draws nothing. */
export function ComposerAutocompleteBinding({ ref, input, textSource, anchorRef, ...params }: Props) {
  const [typed] = useState(() => createStore<{ reference: ComposerInputSnapshot | null }>(() => ({ reference: null })));
  // The timer that is waiting, if any. Changes that come meanwhile start no other, so several in a
  // row lead to one look.
  const next = useRef<ReturnType<typeof setTimeout>>(undefined);
  const look = useStableEvent(() => {
    // Emptied first, so that a change from here on can start a new timer.
    next.current = undefined;
    const reference = findTypedReference(input.current?.getInputSnapshot());
    // From null to null nothing is written. When a reference ends, null is written once, and that
    // closes the list.
    if (reference || typed.getState().reference) typed.setState({ reference });
  });
  // `textSource` reports a letter only once it is painted, so there is no need to wait for a frame. Asking for one
  // here would have the page drawn once more.
  const follow = useStableEvent(() => void (next.current ??= setTimeout(look)));
  useEffect(() => {
    const stop = textSource.subscribe(follow);
    return () => {
      stop();
      clearTimeout(next.current);
      // Clearing the timer is not enough: `follow` starts none while this holds a value, so after
      // a new subscription it would stay deaf.
      next.current = undefined;
    };
  }, [textSource, follow]);

  const { isActiveComposer } = useComposerKeyboardScope();
  const reference = useStore(typed, (state) => state.reference);
  // State and not a ref, so that the outer handle is built anew when the list mounts or goes away.
  const [list, setList] = useState<Pick<AutocompleteHandle, "onKeyPress" | "isOpen"> | null>(null);
  useImperativeHandle(
    ref,
    () => ({
      follow,
      // Without a list the key is not claimed.
      onKeyPress: (event) => list?.onKeyPress(event) ?? false,
      isOpen: () => list?.isOpen() ?? false,
    }),
    [follow, list],
  );
  // The store keeps its reference while another composer is active, so the list can come back with
  // this one.
  if (!reference || !isActiveComposer) return null;
  return <AgentAutocomplete {...params} ref={setList} input={input} anchorRef={anchorRef} reference={reference} />;
}

interface ListProps extends Omit<Props, "ref" | "textSource"> {
  ref: Ref<Pick<AutocompleteHandle, "onKeyPress" | "isOpen">>;
  reference: ComposerInputSnapshot;
}

function AgentAutocomplete({ ref, input, anchorRef, reference, ...params }: ListProps) {
  const { text, selection } = reference;
  const list = useAgentAutocomplete({ ...params, userInput: text, cursorIndex: selection.start });
  // Both functions must stay the same between draws. Otherwise each draw would give the parent a
  // new handle, which sets its state and draws this list again, without end.
  const onKeyPress = useStableEvent(list.onKeyPress);
  const isOpen = useStableEvent(() => list.isVisible);
  useImperativeHandle(ref, () => ({ onKeyPress, isOpen }), [onKeyPress, isOpen]);
  return (
    <AutocompletePopover
      visible={list.isVisible}
      anchorRef={anchorRef}
      options={list.options}
      selectedIndex={list.selectedIndex}
      isLoading={list.isLoading}
      errorMessage={list.errorMessage}
      loadingText={list.loadingText}
      emptyText={list.emptyText}
      onSelect={(option) => list.onSelectOption(option, input.current?.getInputSnapshot())}
    />
  );
}
