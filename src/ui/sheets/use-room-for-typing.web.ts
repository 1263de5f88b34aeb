import { useBottomSheet, useBottomSheetInternal } from "@gorhom/bottom-sheet";
import { useEffect, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "../dom-element";
import { useStableEvent } from "../use-stable-event";

const isField = (target: EventTarget | null) => target instanceof Element && target.matches("input, textarea");

function findScroller(field: Element): Element | null {
  let scroller = field.parentElement;
  while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement;
  return scroller;
}

/**
 * A phone's keyboard leaves a sheet little room: it is at its highest while one types, and keeps the field in sight. The
 * kit does so for apps, but hears of no keyboard on a page.
 */
export function useRoomForTyping(content: RefObject<HostInstance | null>): void {
  const { animatedIndex, expand, snapToIndex } = useBottomSheet();
  const getIndex = useStableEvent(() => Math.max(0, Math.round(animatedIndex.get())));
  const rise = useStableEvent(() => expand());
  const { animatedDetentsState } = useBottomSheetInternal();
  const isHighest = useStableEvent(() => getIndex() === (animatedDetentsState.get().detents?.length ?? 0) - 1);
  const goBack = useStableEvent((index: number) => {
    if (animatedIndex.get() > index) snapToIndex(index);
  });
  useEffect(() => {
    const element = domElement(content.current);
    if (!element || !matchMedia("(pointer: coarse)").matches) return;
    let typing: { field: Element; indexBefore: number; hasRisen: boolean } | null = null;
    const observer = new ResizeObserver((changes) => {
      if (!typing) return;
      typing.hasRisen ||= isHighest();
      // A sheet that is still opening ignores the call, so it is repeated until the sheet is at its highest. After that a
      // needless call would pull the sheet away from a finger that draws it down.
      if (!typing.hasRisen || changes.some(({ target }) => target === element)) rise();
      typing.field.scrollIntoView({ block: "nearest" });
    });
    const begin = (target: EventTarget | null) => {
      if (!isField(target)) return;
      const field = target as Element;
      typing = { indexBefore: getIndex(), hasRisen: false, ...typing, field };
      for (const watched of [element, findScroller(field)]) if (watched) observer.observe(watched);
    };
    const listeners = new AbortController();
    const { signal } = listeners;
    element.addEventListener("focusin", ({ target }) => begin(target), { signal });
    // A field may have taken the focus as soon as it was there.
    if (element.contains(document.activeElement)) begin(document.activeElement);
    element.addEventListener(
      "focusout",
      ({ relatedTarget }) => {
        if (!typing || isField(relatedTarget)) return;
        observer.disconnect();
        goBack(typing.indexBefore);
        typing = null;
      },
      { signal },
    );
    return () => {
      observer.disconnect();
      listeners.abort();
    };
  }, [content, getIndex, isHighest, rise, goBack]);
}
