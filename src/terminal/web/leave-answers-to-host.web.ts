import type { Terminal } from "@xterm/xterm";

const ignore = () => true;

/**
 * Programs ask the terminal what it is, where its cursor stands and which modes are on. The host answers them. If the
 * viewers did so too, every answer would arrive once more for each of them, and a file with such questions in it, or
 * the picture that is drawn anew after a reload, would type into the shell.
 */
export function leaveAnswersToHost({ parser }: Terminal): void {
  const questions = [
    { final: "c" },
    { prefix: ">", final: "c" },
    { prefix: "=", final: "c" },
    { final: "n" },
    { prefix: "?", final: "n" },
    { intermediates: "$", final: "p" },
    { prefix: "?", intermediates: "$", final: "p" },
    { prefix: ">", final: "q" },
  ];
  for (const question of questions) parser.registerCsiHandler(question, ignore);
  parser.registerDcsHandler({ intermediates: "$", final: "q" }, ignore);
  // These set colours, too; only the questions are left out.
  for (const color of [4, 10, 11, 12]) parser.registerOscHandler(color, (data) => data.split(";").includes("?"));
}

const focusReportMode = 1004;

/**
 * A program that asks to hear of the focus is told at once whether the terminal has it, which is an answer as well. The
 * returned function says whether something that is about to be sent is that answer.
 */
export function recognizeFocusAnswers({ parser }: Terminal): (data: string) => boolean {
  let isAsked = false;
  parser.registerCsiHandler({ prefix: "?", final: "h" }, (modes) => {
    isAsked ||= modes.flat().includes(focusReportMode);
    return false;
  });
  return (data) => {
    const isAnswer = isAsked && (data === "\x1b[I" || data === "\x1b[O");
    if (isAnswer) isAsked = false;
    return isAnswer;
  };
}
