/*
 * Checks how texts are filled in, how a change of language settles, and whether the translations
 * fit English. The tests share one i18n instance, so a language set or texts loaded in one test
 * are still there in the next. Catalogs that arrive on demand let a test choose the order in which
 * loads end.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { en } from "./catalogs/en";
import { catalogs, createLanguageChange, i18n, type Catalog } from "./i18n";

// `void` matters: changeLanguage resolves to the t function, and Vitest would call a function
// returned from beforeEach as a cleanup.
beforeEach(() => void i18n.changeLanguage("en"));

/**
 * The catalog is English but for common.back, so that one text tells whose catalog is shown.
 */
function deferCatalog(back: string) {
  const { promise, resolve, reject } = Promise.withResolvers<Catalog>();
  const catalog: Catalog = { ...en, common: { ...en.common, back } };
  return { load: () => promise, arrive: () => resolve(catalog), fail: reject };
}

test("fills variables in as they are, and takes the words of the forge", () => {
  expect(i18n.t("composer.errors.fileTooLarge", { fileName: "<a&b>", size: "5 MB" })).toBe(
    "<a&b> is too large (max 5 MB)",
  );
  expect(i18n.t("workspace.git.pr.accessibility.pullRequest", { number: 12 })).toBe("Pull request #12");
  expect(i18n.t("workspace.git.pr.accessibility.pullRequest", { number: 12, context: "mr" })).toBe("Merge request !12");
});

test("of several languages under way the one asked for last is shown", async () => {
  const fr = deferCatalog("Retour");
  const es = deferCatalog("Atrás");
  const change = createLanguageChange(i18n, { fr: fr.load, es: es.load });
  const changes = [change("fr"), change("es")];
  // Spanish, asked for last, arrives first. The French that follows must not replace it.
  es.arrive();
  fr.arrive();
  await Promise.all(changes);
  expect(i18n.t("common.back")).toBe("Atrás");

  const back = deferCatalog("Назад");
  const leaving = createLanguageChange(i18n, { ru: back.load });
  const toRussian = leaving("ru");
  // This change has no loader for Spanish and ends while Russian is still loading, so Russian
  // comes too late.
  await leaving("es");
  back.arrive();
  await toRussian;
  expect(i18n.language).toBe("es");
});

test("a language whose texts cannot be had leaves the old one, one without texts shows English", async () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const ko = deferCatalog("");
  const change = createLanguageChange(i18n, { ko: ko.load });
  ko.fail(new Error("offline"));
  // The await also shows that a failed load is logged and does not reject.
  await change("ko");
  expect(i18n.language).toBe("en");
  expect(log).toHaveBeenCalledWith("[i18n] Failed to change language", expect.any(Error));

  await change("ja");
  expect([i18n.language, i18n.t("common.back")]).toEqual(["ja", "Back"]);
});

/**
 * Flattens nested groups into dotted keys: { common: { back: "Back" } } gives ["common.back",
 * "Back"].
 */
function listTexts(catalog: object, path = ""): [key: string, text: string][] {
  return Object.entries(catalog).flatMap(([key, value]) =>
    typeof value === "string" ? [[path + key, value]] : listTexts(value, `${path}${key}.`),
  );
}

/**
 * Sorted, since a translation may name its variables in another order. Repeats are kept and count
 * as a difference.
 */
const listVariables = (text: string) => (text.match(/\{\{\w+\}\}/g) ?? []).toSorted().join(" ");

test.each(Object.entries(catalogs))("%s asks for the same variables as English", async (_locale, load) => {
  const english = new Map(listTexts(en));
  const odd = listTexts(await load()).filter(([key, text]) => {
    // A key that English lacks is passed over; only texts found in both are compared.
    const original = english.get(key);
    return original !== undefined && listVariables(text) !== listVariables(original);
  });
  expect(odd).toEqual([]);
});
