import { useEffect, useEffectEvent, useRef } from "react";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { domElement } from "../dom-element";

/** Stands at the end of a list that is drawn in part, and tells once it is about to come into sight. */
export function ListEnd({ onReached }: { onReached: () => void }) {
  const mark = useRef<HostInstance>(null);
  const tell = useEffectEvent(onReached);
  useEffect(() => {
    const observer = new IntersectionObserver(([entry]) => {
      if (entry?.isIntersecting) tell();
    });
    observer.observe(domElement(mark.current)!);
    return () => observer.disconnect();
  }, []);
  return <View ref={mark} pointerEvents="none" style={styles.mark} />;
}

const styles = StyleSheet.create({ mark: { position: "absolute", bottom: 0, width: 1, height: 800 } });
