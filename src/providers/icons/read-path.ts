/** How many numbers belong to each command. */
const sizes = new Map(Object.entries({ m: 2, l: 2, h: 1, v: 1, c: 6, s: 4, q: 4, t: 2, a: 7, z: 0 }));

const command = /[\s,]*([mlhvcsqtaz])/iy;
const number = /[\s,]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/iy;
/** The fourth and fifth number of an arc, which may stand without anything between them and the next. */
const flag = /[\s,]*([01])/y;

/**
 * Writes the data of a path from outside anew, without what can't be read. On a phone a single fault in it would end the
 * app. Gives nothing for what does not even begin as a path.
 */
export function readPath(data: string): string | undefined {
  let at = 0;
  const take = (token: RegExp) => {
    token.lastIndex = at;
    const text = token.exec(data)?.[1];
    if (text !== undefined) at = token.lastIndex;
    return text;
  };
  const takeNumbers = (size: number) => {
    const numbers: string[] = [];
    while (numbers.length < size) {
      const isFlag = size === 7 && (numbers.length === 3 || numbers.length === 4);
      const text = take(isFlag ? flag : number);
      // Phones count with small numbers.
      if (text === undefined || !Number.isFinite(Math.fround(Number(text)))) return undefined;
      numbers.push(text);
    }
    return numbers.join(" ");
  };

  let path = "";
  for (let name = take(command); name; name = take(command)) {
    if (path === "" && name.toLowerCase() !== "m") break;
    const size = sizes.get(name.toLowerCase())!;
    let numbers = takeNumbers(size);
    if (numbers === undefined) break;
    path += name;
    for (; numbers; numbers = takeNumbers(size)) path += `${numbers} `;
  }
  return path.trimEnd() || undefined;
}
