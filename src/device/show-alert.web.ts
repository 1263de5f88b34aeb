/** For what a person has to have read before they go on. A browser shows its own window. */
export function showAlert({ title, message }: { title: string; message: string }): void {
  window.alert(`${title}\n\n${message}`);
}
