import { use, useEffect, useInsertionEffect, useRef } from "react";
import { DropZoneContext, type FileDropSink } from "./drop-zone";

/** Takes what is dropped into the zone around, if there is one. While `disabled`, the zone takes nothing. */
export function useFileDrop(sink: FileDropSink, { disabled = false } = {}): void {
  const zone = use(DropZoneContext);
  const latest = useRef(sink);
  useInsertionEffect(() => {
    latest.current = sink;
  });
  useEffect(() => zone?.registerSink(() => latest.current), [zone]);
  useEffect(() => {
    zone?.state.setState({ isSuppressed: disabled });
    return () => zone?.state.setState({ isSuppressed: false });
  }, [zone, disabled]);
}
