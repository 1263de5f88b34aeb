/**
 * Takes from a page what Safari 16.4 and the browsers of its time lack of the language and of the document, before its
 * first script runs. What the app needs of it all the same it has to bring along.
 */
export function playOlderBrowser(): void {
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()));
  const newer: [owner: object, ...names: string[]][] = [
    [globalThis, "Iterator", "Float16Array"],
    [iterators, "map", "filter", "take", "drop", "flatMap", "reduce", "toArray", "forEach", "some", "every", "find"],
    [Object, "groupBy"],
    [Map, "groupBy"],
    [Map.prototype, "getOrInsert", "getOrInsertComputed"],
    [Set.prototype, "union", "intersection", "difference", "symmetricDifference"],
    [Set.prototype, "isSubsetOf", "isSupersetOf", "isDisjointFrom"],
    [Promise, "withResolvers", "try"],
    [RegExp, "escape"],
    [Error, "isError"],
    [Math, "sumPrecise", "f16round"],
    [ArrayBuffer.prototype, "transfer", "transferToFixedLength"],
    [Uint8Array, "fromBase64", "fromHex"],
    [Uint8Array.prototype, "toBase64", "toHex", "setFromBase64", "setFromHex"],
    [URL, "canParse", "parse"],
    [URLSearchParams.prototype, "size"],
    [AbortSignal, "any"],
    [Blob.prototype, "bytes"],
    [Response.prototype, "bytes"],
    [ReadableStream.prototype, "values"],
    [Element.prototype, "checkVisibility", "moveBefore"],
  ];
  for (const [owner, ...names] of newer) for (const name of names) Reflect.deleteProperty(owner, name);
  Reflect.deleteProperty(ReadableStream.prototype, Symbol.asyncIterator);
}
