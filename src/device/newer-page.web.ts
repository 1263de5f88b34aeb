let wasTried = false;

/**
 * After an update the host serves another page than this one, whose pieces are gone for good. This loads the new one at
 * the same address, once: the person may want to stay for what is not saved.
 */
export async function goToNewerPage(): Promise<void> {
  const own = [...document.querySelectorAll("script[defer][src]")].map((script) => script.getAttribute("src") ?? "");
  if (wasTried || own.length === 0) return;
  const served = await fetch("/", { cache: "no-store" }).then(
    (answer) => (answer.ok ? answer.text() : ""),
    () => "", // The server can't be reached.
  );
  if (wasTried || served === "" || own.every((src) => served.includes(src))) return;
  wasTried = true;
  window.location.reload();
}
