/** Whether the host has been updated, and serves another page than this one: then its pieces may be gone for good. */
export async function hasNewerPage(): Promise<boolean> {
  const own = [...document.querySelectorAll("script[defer][src]")].map((script) => script.getAttribute("src") ?? "");
  if (own.length === 0) return false;
  const served = await fetch("/", { cache: "no-store" }).then(
    (answer) => (answer.ok ? answer.text() : ""),
    () => "", // The server can't be reached.
  );
  return served !== "" && !own.every((src) => served.includes(src));
}

/** Loads it at the same address. */
export function goToNewerPage(): void {
  window.location.reload();
}
