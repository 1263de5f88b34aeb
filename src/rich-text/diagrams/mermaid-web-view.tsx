import { useEffect, useEffectEvent, useRef, useState } from "react";
import { View, type StyleProp, type ViewStyle } from "react-native";
import { parseJson } from "@/base/parse-json";
import { useRetainedPanelActive } from "@/ui/retained-panel";
import type { SendToPage } from "./diagram-page";
import { DiagramPageView } from "./diagram-page-view";
import {
  parseMermaidRuntimeMessage,
  serializeMermaidRuntimeRenderMessage,
  type MermaidRenderedMessage,
  type MermaidRenderRequest,
} from "./mermaid-messages";
import { MermaidRuntimeRequestDriver } from "./mermaid-request-driver";

interface Props {
  request: MermaidRenderRequest | null;
  /** The user may move and zoom the diagram. */
  interactive: boolean;
  onRendered: (message: MermaidRenderedMessage) => void;
  onRenderFailed: (revision: number) => void;
  style?: StyleProp<ViewStyle>;
}

/**
 * How long to wait before a page that could not be fetched is asked for again: the host may be away for a moment only.
 */
const RETRY_MS = 5000;

/**
 * Where other code that is fetched late is gone from the host, a newer version of the app is loaded. A diagram only
 * tries again: the person has pressed nothing, so the app must not reload.
 */
async function fetchPage(pause = RETRY_MS): Promise<string> {
  try {
    return (await import("./mermaid-runtime-html")).mermaidRuntimeHtml;
  } catch (error) {
    if (pause === RETRY_MS) console.warn("[Diagrams] The page that draws them has not come yet", error);
    await new Promise((resolve) => setTimeout(resolve, pause));
    return fetchPage(2 * pause);
  }
}

let fetchedPage: Promise<string> | undefined;

/** The page is larger than the rest of the app: it is fetched for the first diagram. */
function useMermaidPage(): string | null {
  const [html, setHtml] = useState<string | null>(null);
  useEffect(() => void (fetchedPage ??= fetchPage()).then(setHtml), []);
  return html;
}

export function MermaidWebView({ request, interactive, onRendered, onRenderFailed, style }: Props) {
  const html = useMermaidPage();
  const page = useRef<SendToPage>(null);
  const [driver] = useState(() => new MermaidRuntimeRequestDriver());

  const lastSent = useRef<MermaidRenderRequest | null>(null);
  /** A page that is hidden can't measure texts: what it has not drawn by then, it draws when it is seen again. */
  const isSeen = useRetainedPanelActive();
  const isUndrawn = useRef(false);

  const send = (next: MermaidRenderRequest | null) => {
    if (!next) return;
    lastSent.current = next;
    isUndrawn.current = true;
    if (isSeen) page.current?.(serializeMermaidRuntimeRenderMessage({ type: "render", ...next, interactive }));
  };
  const offer = useEffectEvent((offered: MermaidRenderRequest | null) => send(driver.update(offered)));
  useEffect(() => offer(request), [request]);
  const resume = useEffectEvent(() => {
    if (isUndrawn.current) send(lastSent.current);
  });
  useEffect(() => {
    if (isSeen) resume();
  }, [isSeen]);

  const receive = (text: string) => {
    const message = parseMermaidRuntimeMessage(parseJson(text));
    // A page that had to be loaded again has forgotten what it drew.
    if (message?.type === "bridgeReady") return send(driver.ready() ?? lastSent.current);
    if (!message) return;
    // It also tells of an earlier drawing, whenever the width changes.
    isUndrawn.current = !isSeen || message.revision !== lastSent.current?.revision;
    if (!isSeen) return;
    switch (message.type) {
      case "renderError":
        onRenderFailed(message.revision);
        return send(driver.settled(message.revision, false));
      case "rendered":
        onRendered(message);
        return send(driver.settled(message.revision, true));
    }
  };

  return (
    <View style={style}>
      {html && <DiagramPageView ref={page} html={html} interactive={interactive} onMessage={receive} />}
    </View>
  );
}
