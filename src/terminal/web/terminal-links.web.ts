import type { IBufferCellPosition, ILink, Terminal } from "@xterm/xterm";
import { isHttpUrl } from "@/base/http-url";
import { findFileNames } from "../links/find-file-names";
import { rememberFiles } from "../links/remember-files";
import type { TerminalFileTarget } from "../links/terminal-file-links";

interface LinkEvents {
  openUrl: (url: string) => void;
  resolveFile: (text: string) => Promise<TerminalFileTarget | null>;
  openFile: (target: TerminalFileTarget, disposition: string) => void;
}

/** So long an address has to be in sight before it opens. A finger therefore taps twice. */
const TIME_TO_READ_MS = 300;
/** Each one asks the host once. */
const MOST_FILES_IN_ROW = 6;

const addressPattern = /https?:\/\/[^\s"'<>`]*[^\s"'<>`.,;:!?)\]}]/g;
/** Above and below the pointer. A file without line ends can be one line of ten thousand rows. */
const MOST_ROWS_AROUND = 100;

/** Text on the screen that may lead somewhere, with the place of each of its characters. */
interface WholeLine {
  text: string;
  cells: IBufferCellPosition[];
}

/**
 * Makes links of addresses and files in the output. What a link says is up to the program, and it can lead elsewhere: the
 * real address is shown below as long as the pointer is on it.
 */
export function addTerminalLinks(terminal: Terminal, box: HTMLElement, events: LinkEvents): void {
  const address = box.ownerDocument.createElement("div");
  address.className = "terminal-address";
  box.append(address);
  let shownAt = Infinity;

  const hover = (text: string) => {
    if (address.textContent !== text) shownAt = performance.now();
    address.textContent = text;
  };
  const leave = () => {
    address.textContent = "";
    shownAt = Infinity;
  };
  const openWhenRead = (open: () => void) => {
    if (performance.now() - shownAt >= TIME_TO_READ_MS) open();
  };

  terminal.options.linkHandler = {
    allowNonHttpProtocols: false,
    hover: (_event, url) => hover(url),
    leave,
    activate: (_event, url) => openWhenRead(() => isHttpUrl(url) && events.openUrl(url)),
  };

  const findFile = rememberFiles(events.resolveFile);
  async function findLinks(row: number): Promise<ILink[]> {
    const line = readWholeLine(terminal, row);
    const link = (match: RegExpMatchArray, activate: ILink["activate"]): ILink => ({
      text: match[0],
      range: { start: line.cells[match.index!]!, end: line.cells[match.index! + match[0].length - 1]! },
      hover: (_event, text) => hover(text),
      leave,
      activate: (event, text) => openWhenRead(() => activate(event, text)),
    });
    const addresses = [...line.text.matchAll(addressPattern)];
    const rest = line.text.replace(addressPattern, (text) => " ".repeat(text.length));
    const isInRow = ({ 0: text, index }: RegExpExecArray) =>
      line.cells[index]!.y <= row && line.cells[index + text.length - 1]!.y >= row;
    const found = findFileNames(rest).filter(isInRow).slice(0, MOST_FILES_IN_ROW);
    const targets = await Promise.all(found.map(([text]) => findFile(text)));
    return [
      ...addresses.map((match) => link(match, (_event, url) => events.openUrl(url))),
      ...found.flatMap((match, index) => {
        const target = targets[index];
        if (!target) return [];
        return link(match, (event) => events.openFile(target, event.ctrlKey || event.metaKey ? "side" : "preferred"));
      }),
    ];
  }
  terminal.registerLinkProvider({
    provideLinks: (row, callback) => void findLinks(row).then(callback, () => callback(undefined)),
  });
}

/** With the rows over which it goes on. */
function readWholeLine({ buffer: { active }, cols }: Terminal, row: number): WholeLine {
  const [oldest, newest] = [Math.max(0, row - 1 - MOST_ROWS_AROUND), row - 1 + MOST_ROWS_AROUND];
  let first = row - 1;
  while (first > oldest && active.getLine(first)?.isWrapped) first -= 1;
  const whole: WholeLine = { text: "", cells: [] };
  for (let y = first; y === first || (y <= newest && active.getLine(y)?.isWrapped); y += 1) {
    const line = active.getLine(y);
    for (let x = 0; x < cols; x += 1) {
      const cell = line?.getCell(x);
      if (!cell || cell.getWidth() === 0) continue;
      const characters = cell.getChars() || " ";
      whole.text += characters;
      for (let index = 0; index < characters.length; index += 1) whole.cells.push({ x: x + 1, y: y + 1 });
    }
  }
  return whole;
}
