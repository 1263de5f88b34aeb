import { useState } from "react";
import { OpenScheduleFormSheet, type ScheduleFormRequest } from "./open-schedule-form-sheet";

interface Props {
  /** A new one opens the form anew. */
  request: ScheduleFormRequest | null;
  /** The form has gone from the screen. */
  onClose: () => void;
}

/** Makes and changes schedules. The form stays what it was until it has gone from the screen. */
export function ScheduleFormSheet({ request, onClose }: Props) {
  const [shown, setShown] = useState({ request, opening: 0, isClosing: false });
  const { opening, isClosing } = shown;
  if (request && request !== shown.request && !isClosing) {
    setShown({ request, opening: opening + 1, isClosing: false });
  }
  if (!shown.request) return null;
  return (
    <OpenScheduleFormSheet
      key={opening}
      request={shown.request}
      visible={request === shown.request && !isClosing}
      // Also a late answer asks for that. By then another form may be open, or none.
      onClose={() => setShown((now) => (now.opening === opening && now.request ? { ...now, isClosing: true } : now))}
      onDismiss={() => {
        setShown({ request: null, opening, isClosing: false });
        // Another one may have been asked for while this one went.
        if (request === shown.request) onClose();
      }}
    />
  );
}
