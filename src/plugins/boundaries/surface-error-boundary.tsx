import { Component, Suspense, type ErrorInfo, type ReactNode } from "react";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { toErrorMessage } from "@/base/error-message";
import type { InstalledPlugin } from "../records/installed-plugin";

interface Reasons {
  installation?: InstalledPlugin;
  /** The plugin's component inside. */
  Surface: unknown;
  resetKey?: unknown;
}

interface Props extends Reasons {
  renderError?: (message: string) => ReactNode;
  children: ReactNode;
}

interface State {
  failure: { message: string } | null;
  /** When one of these changes, what has failed is drawn again. */
  reasons: Reasons;
}

/** Stands outermost around whatever a plugin draws, so that a failure costs the plugin's own place alone. */
export class SurfaceErrorBoundary extends Component<Props, State> {
  override state: State = { failure: null, reasons: this.props };

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { failure: { message: toErrorMessage(error) } };
  }

  static getDerivedStateFromProps({ installation, Surface, resetKey }: Props, { reasons }: State): State | null {
    const isSame =
      installation === reasons.installation && Surface === reasons.Surface && Object.is(resetKey, reasons.resetKey);
    return isSame ? null : { failure: null, reasons: { installation, Surface, resetKey } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.warn("[Plugins] Surface render failed", error, componentStack);
  }

  override render() {
    const { failure } = this.state;
    const { renderError = renderFailure, children } = this.props;
    // What a plugin waits for while it draws is no reason to hide the screen around it.
    return failure ? renderError(failure.message) : <Suspense>{children}</Suspense>;
  }
}

export const renderFailure = (message: string) => <Text style={styles.failure}>Plugin failed: {message}</Text>;

const styles = StyleSheet.create(({ colors, text }) => ({ failure: { color: colors.statusDanger, ...text.body } }));
