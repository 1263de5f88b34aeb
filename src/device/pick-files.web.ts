import { selectWebFile, type SelectedFile } from "./picked-files";
import { chooseFiles } from "./choose-files.web";

/** Has the person choose files. Null when they think better of it. */
export async function pickFiles(): Promise<SelectedFile[] | null> {
  const files = await chooseFiles();
  return files.length > 0 ? files.map(selectWebFile) : null;
}
