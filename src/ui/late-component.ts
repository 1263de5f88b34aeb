import { lateCode, type LateCode } from "@/base/late-code";
import { loadAllTexts } from "@/i18n/i18n";

/** What draws comes with its texts: the first file has only those of the first screens. */
export function lateComponent<Code>(load: () => Promise<Code>): LateCode<Code> {
  return lateCode(async () => {
    const [code] = await Promise.all([load(), loadAllTexts()]);
    return code;
  });
}
