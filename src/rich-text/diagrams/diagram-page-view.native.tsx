/*
 * Shows a diagram's page in a web view and carries messages both ways: the ref is a function that
 * calls the page's receiver, and what the page posts goes to `onMessage`.
 */
import { useImperativeHandle, useRef, useState } from "react";
import { WebView } from "react-native-webview";
import type { DiagramPageProps } from "./diagram-page";

const RECEIVE = "window.__RUVAK_MERMAID_RUNTIME_RECEIVE__";
const transparent = { backgroundColor: "transparent" };

export function DiagramPageView({ ref, html, interactive, onMessage }: DiagramPageProps) {
  const view = useRef<WebView<object>>(null);
  // Set by the page's first message, after which no further page may load. A restart must reset
  // it, or the new view would refuse its own page.
  const isLoaded = useRef(false);
  // Used as the key: a new number mounts a fresh view.
  const [life, setLife] = useState(0);
  /** The system may end the page's process to save memory. */
  const restart = () => {
    isLoaded.current = false;
    setLife(life + 1);
  };
  // The message is placed in the script as source, so it must be a valid expression. It is dropped
  // when the page has no receiver yet.
  useImperativeHandle(
    ref,
    () => (message) => view.current?.injectJavaScript(`${RECEIVE} && ${RECEIVE}(${message}); true;`),
    [],
  );
  return (
    <WebView<object>
      key={life}
      ref={view}
      source={{ html }}
      originWhitelist={["*"]}
      javaScriptEnabled
      setSupportMultipleWindows={false}
      allowsLinkPreview={false}
      bounces={false}
      scrollEnabled={interactive}
      scalesPageToFit={interactive}
      style={transparent}
      onMessage={({ nativeEvent }) => {
        isLoaded.current = true;
        onMessage(nativeEvent.data);
      }}
      onContentProcessDidTerminate={restart}
      onRenderProcessGone={restart}
      // The page itself, and nothing after it.
      onShouldStartLoadWithRequest={({ url }) => !isLoaded.current && /^(about:blank$|data:)/.test(url)}
    />
  );
}
