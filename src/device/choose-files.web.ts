/** Has the person choose files of this machine. Empty when they think better of it. */
export function chooseFiles({ accept = "" } = {}): Promise<File[]> {
  const input = document.createElement("input");
  Object.assign(input, { type: "file", multiple: true, accept, hidden: true });
  // Safari does not always tell what was chosen in a field that is not on the page.
  document.body.append(input);
  return new Promise((resolve) => {
    const end = () => {
      input.remove();
      resolve([...(input.files ?? [])]);
    };
    input.addEventListener("change", end);
    input.addEventListener("cancel", end);
    input.click();
  });
}
