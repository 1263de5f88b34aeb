import { Component, type ReactNode, type RefObject } from "react";
import type { HostInstance } from "react-native";
import { domElement } from "@/ui/dom-element";

interface Props {
  /** What is drawn anew. */
  box: RefObject<HostInstance | null>;
  children: ReactNode;
}

interface Selected {
  box: Element;
  anchor: End;
  focus: End;
}

/** An end of what is selected. */
interface End {
  node: Node | null;
  offset: number;
  /** How many letters of the box stand before it; null when it lies elsewhere. */
  place: number | null;
}

function readEnd(box: Element, node: Node | null, offset: number): End {
  if (!node || !box.contains(node)) return { node, offset, place: null };
  const before = document.createRange();
  before.selectNodeContents(box);
  before.setEnd(node, offset);
  return { node, offset, place: before.toString().length };
}

const lengthOf = (node: Node) => node.nodeValue?.length ?? node.childNodes.length;

function isAt(end: End, node: Node | null, offset: number): boolean {
  return end.node === node && end.offset === offset && node?.isConnected === true;
}

function findEnd(box: Element, { node, offset, place }: End, other: End): [Node, number] | null {
  if (place === null) return node?.isConnected ? [node, Math.min(offset, lengthOf(node))] : null;
  // What begins between two nodes would else take in the gap there, such as that between a table's cells.
  const isStart = other.place !== null && place < other.place;
  const texts = document.createTreeWalker(box, NodeFilter.SHOW_TEXT);
  let left = place;
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (left < text.length || (left === text.length && !isStart)) return [text, left];
    left -= text.length;
  }
  return null;
}

/** Undefined until somebody asks; null when it has to be asked anew. */
let known: boolean | null | undefined;

/** Browsers lay out the page to answer, and texts grow many times a second. */
function isAnythingSelected(selection: Selection): boolean {
  if (known === undefined) document.addEventListener("selectionchange", () => (known = null));
  return (known ??= !selection.isCollapsed);
}

/**
 * Keeps selected what a person has selected in a text that is drawn anew: while it grows, and once more when it is whole,
 * its letters get into other nodes of the page. Only a class hears of that before it happens.
 */
export class SelectionKeeper extends Component<Props> {
  override getSnapshotBeforeUpdate(): Selected | null {
    const selection = getSelection();
    if (!selection || !isAnythingSelected(selection)) return null;
    const box = domElement(this.props.box.current);
    if (!box) return null;
    const anchor = readEnd(box, selection.anchorNode, selection.anchorOffset);
    const focus = readEnd(box, selection.focusNode, selection.focusOffset);
    return anchor.place === null && focus.place === null ? null : { box, anchor, focus };
  }

  override componentDidUpdate(_props: Props, _state: unknown, kept: Selected | null): void {
    const selection = getSelection();
    if (!kept || !selection) return;
    // The reference to the box is only set again after this.
    const { box, anchor, focus } = kept;
    const { anchorNode, anchorOffset, focusNode, focusOffset } = selection;
    if (isAt(anchor, anchorNode, anchorOffset) && isAt(focus, focusNode, focusOffset)) return;
    const [start, end] = [findEnd(box, anchor, focus), findEnd(box, focus, anchor)];
    if (start && end) selection.setBaseAndExtent(...start, ...end);
  }

  override render(): ReactNode {
    return this.props.children;
  }
}
