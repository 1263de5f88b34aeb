import { useLayoutEffect, useRef, useState } from "react";
import { View, type HostInstance, type StyleProp, type ViewProps, type ViewStyle } from "react-native";
import { domElement } from "./dom-element";

// This file does for pages what the animation kit does for phones, as far as pages need it. The kit itself is larger
// than all the code that draws a conversation, and would hold up the first screen. Only sheets load it.

export interface SharedValue<Value> {
  get: () => Value;
  set: (value: Value) => void;
}

type Listener = () => void;

/** While a reader runs, it collects the listeners of the values that are read, so that it can follow them. */
let readers: Set<Set<Listener>> | undefined;

export function makeMutable<Value>(first: Value): SharedValue<Value> {
  let value = first;
  const listeners = new Set<Listener>();
  return {
    get() {
      readers?.add(listeners);
      return value;
    },
    set(next) {
      if (Object.is(next, value)) return;
      value = next;
      // A copy, since a called listener is added again at the end of the set.
      const told = [...listeners];
      for (const listener of told) listener();
    },
  };
}

export function useSharedValue<Value>(first: Value): SharedValue<Value> {
  const [value] = useState(() => makeMutable(first));
  return value;
}

/** Is worked out where it is read. */
export function useDerivedValue<Value>(derive: () => Value, _causes?: readonly unknown[]) {
  return { get: derive };
}

/** Does it now, and again whenever a value has changed that it has read. Gives back what ends that. */
function follow(act: () => void): () => void {
  let sources = new Set<Set<Listener>>();
  const leave = () => sources.forEach((listeners) => listeners.delete(run));
  function run(): void {
    leave();
    const outer = readers;
    readers = sources = new Set();
    try {
      act();
    } finally {
      readers = outer;
      for (const listeners of sources) listeners.add(run);
    }
  }
  run();
  return leave;
}

export function useAnimatedReaction<Value>(
  prepare: () => Value,
  react: (value: Value, previous: Value | null) => void,
  _causes?: readonly unknown[],
): void {
  const previous = useRef<Value | null>(null);
  useLayoutEffect(
    () =>
      follow(() => {
        const value = prepare();
        const before = previous.current;
        previous.current = value;
        const source = readers;
        // Only the values that `prepare` reads count.
        readers = undefined;
        react(value, before);
        readers = source;
      }),
    [prepare, react],
  );
}

export function scheduleOnRN<Args extends unknown[]>(act: (...args: Args) => void, ...args: Args): void {
  queueMicrotask(() => act(...args));
}

const work = Symbol("work");

interface WorkedOutStyle {
  [work]: () => ViewStyle;
}

/** For an `AnimatedView`. */
export function useAnimatedStyle(workOut: () => ViewStyle, _causes?: readonly unknown[]): ViewStyle {
  const style: WorkedOutStyle = { [work]: workOut };
  return style as ViewStyle;
}

const isWorkedOut = (style: unknown): style is WorkedOutStyle =>
  typeof style === "object" && style !== null && work in style;

function toCss(name: string, value: unknown): string {
  if (name === "transform") {
    return (value as Record<string, number>[])
      .flatMap(Object.entries)
      .map(([step, by]: [string, number]) => `${step}(${by}${step.startsWith("translate") ? "px" : ""})`)
      .join(" ");
  }
  return typeof value === "number" && name !== "opacity" ? `${value}px` : String(value);
}

interface AnimatedViewProps extends ViewProps {
  style?: StyleProp<ViewStyle>;
}

/** Takes styles of `useAnimatedStyle`, which change without anything being drawn anew. */
export function AnimatedView({ style, ...view }: AnimatedViewProps) {
  const ref = useRef<HostInstance>(null);
  const styles: readonly unknown[] = Array.isArray(style) ? style : [style];
  const moving = styles.find(isWorkedOut)?.[work];
  useLayoutEffect(() => {
    const element = domElement(ref.current);
    if (!element || !moving) return;
    let written: string[] = [];
    return follow(() => {
      const next = Object.entries(moving());
      for (const name of written)
        if (!next.some(([other]) => other === name)) element.style.removeProperty(toKebab(name));
      written = next.map(([name]) => name);
      for (const [name, value] of next) element.style.setProperty(toKebab(name), toCss(name, value));
    });
  }, [moving]);
  return <View ref={ref} {...view} style={styles.filter((each) => !isWorkedOut(each)) as StyleProp<ViewStyle>} />;
}

const toKebab = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
