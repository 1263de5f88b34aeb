import { Component, type ErrorInfo, type ReactNode } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { formatCaughtValue } from "@/base/error-message";
import type { TextPhase } from "@/rich-text/reveal/text-reveal";
import type { StreamItem } from "@/session/timeline/stream-item";

interface Props {
  item: StreamItem;
  phase: TextPhase;
  children: ReactNode;
}

interface State {
  phase?: TextPhase;
  hasFailed: boolean;
}

/** Around each thing in a conversation: what can't be drawn as it should be shows as plain text, and harms nothing else. */
export class StreamItemBoundary extends Component<Props, State> {
  override state: State = { hasFailed: false };

  static getDerivedStateFromError(): Partial<State> {
    return { hasFailed: true };
  }

  /** Half a text can be what failed: the whole one gets a try of its own. */
  static getDerivedStateFromProps({ phase }: Props, state: State): State | null {
    return phase === state.phase ? null : { phase, hasFailed: false };
  }

  override componentDidCatch(thrown: unknown, { componentStack }: ErrorInfo) {
    const { id, kind } = this.props.item;
    console.error(`[Conversation] ${kind} ${id} can't be drawn`, { error: formatCaughtValue(thrown), componentStack });
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <Text selectable style={styles.text}>
        {toPlainText(this.props.item)}
      </Text>
    );
  }
}

function toPlainText(item: StreamItem): string {
  if ("text" in item) return item.text;
  if (item.kind === "tool_call") return item.payload.data.name;
  return item.kind === "notification" ? item.message : "";
}

const styles = StyleSheet.create(({ colors, fontSize }) => ({
  text: { color: colors.foreground, fontSize: fontSize.content, _web: { overflowWrap: "anywhere" } },
}));
