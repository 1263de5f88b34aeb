let report: ReturnType<typeof ErrorUtils.getGlobalHandler>;
const reportOnly = (error: unknown) => report(error, false);

/**
 * An error that nobody catches, as in what a press or a timer does, ends a phone's app. Plugins' code runs in it, and must
 * not: from now on such an error is reported, and the app goes on as a page does.
 */
export function outliveErrors(): void {
  const handler = ErrorUtils.getGlobalHandler();
  if (handler === reportOnly) return;
  report = handler;
  ErrorUtils.setGlobalHandler(reportOnly);
}
