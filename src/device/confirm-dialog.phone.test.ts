/*
 * Checks the phone's dialog against a mocked Alert, which shows nothing and only records its
 * calls. The test then answers by calling the recorded handlers itself.
 */
import { expect, test, vi } from "vitest";
import { confirmDialog } from "./confirm-dialog";

type Alert = (
  title: string,
  message: string,
  buttons: { text: string; style: string; onPress: () => void }[],
  options: { onDismiss: () => void },
) => void;
const alert = vi.hoisted(() => vi.fn<Alert>());
vi.mock("react-native", () => ({ Alert: { alert } }));

test("only the confirming button says yes", async () => {
  const question = { title: "Archive?", message: "Now.", cancelLabel: "Keep", destructive: true };
  // Each call reaches the alert before its promise is awaited, so all three questions are recorded
  // here and still open.
  const answers = [question, question, question].map(confirmDialog);
  const [confirmed, cancelled, dismissed] = alert.mock.calls;
  expect(confirmed![2]).toMatchObject([
    { text: "Keep", style: "cancel" },
    { text: "Confirm", style: "destructive" },
  ]);
  confirmed![2][1]!.onPress();
  cancelled![2][0]!.onPress();
  dismissed![3].onDismiss();
  expect(await Promise.all(answers)).toEqual([true, false, false]);
});
