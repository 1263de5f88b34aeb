import { useRef } from "react";
import { WebView } from "react-native-webview";
import type { FileHtmlPreviewProps } from "./file-html-preview-props";
import { htmlPreviewNavigationKind, withPreviewCsp } from "./preview-document";

const page = { flex: 1, backgroundColor: "#ffffff" };

/** An HTML file as a page that can run its own scripts, and can neither send anything out nor go anywhere. */
export function FileHtmlPreview({ html, testID }: FileHtmlPreviewProps) {
  const document = withPreviewCsp(html);
  const loaded = useRef<string>(null);

  /** Each document may load once. */
  function mayLoad(url: string): boolean {
    const kind = htmlPreviewNavigationKind(url);
    if (kind !== "initialDocument") return kind === "fragment";
    if (loaded.current === document) return false;
    loaded.current = document;
    return true;
  }

  return (
    <WebView
      testID={testID}
      source={{ html: document, baseUrl: "about:blank" }}
      // All addresses come to the filter, and none goes to the phone's browser.
      originWhitelist={["*"]}
      onShouldStartLoadWithRequest={({ url }) => mayLoad(url)}
      setSupportMultipleWindows={false}
      javaScriptCanOpenWindowsAutomatically={false}
      domStorageEnabled={false}
      thirdPartyCookiesEnabled={false}
      cacheEnabled={false}
      incognito
      allowFileAccess={false}
      allowFileAccessFromFileURLs={false}
      allowUniversalAccessFromFileURLs={false}
      style={page}
    />
  );
}
