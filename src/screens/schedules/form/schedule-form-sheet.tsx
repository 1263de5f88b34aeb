import { useOpening } from "@/ui/sheets/use-opening";
import { OpenScheduleFormSheet, type ScheduleFormRequest } from "./open-schedule-form-sheet";

interface Props {
  /** A new one opens the form anew. Null closes it. */
  request: ScheduleFormRequest | null;
  onClose: () => void;
}

/** Makes and changes schedules. The form stays what it was until it has gone from the screen. */
export function ScheduleFormSheet({ request, onClose }: Props) {
  const { key, shown, ...sheet } = useOpening(request);
  return shown && <OpenScheduleFormSheet key={key} request={shown} {...sheet} onClose={onClose} />;
}
