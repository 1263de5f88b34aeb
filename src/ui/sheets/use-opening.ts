import { useState } from "react";

/**
 * What a dialog was opened with, kept until it has faded. Hand `visible` and `onDismiss` on to the dialog. With `key`,
 * which is another one for each opening, it begins afresh; what stands outside of it is set back by `begin`.
 */
export function useOpening<Request>(request: Request | null | false, begin?: () => void) {
  const [opening, setOpening] = useState({ request, shown: request || null, key: 0 });
  const { shown, key } = opening;
  if (request !== opening.request) {
    setOpening(request ? { request, shown: request, key: key + 1 } : { request, shown, key });
    if (request) begin?.();
  }
  return {
    key,
    shown,
    visible: Boolean(request),
    // Another request may have come while it faded.
    onDismiss: () => setOpening((now) => ({ ...now, shown: now.request || null })),
  };
}
