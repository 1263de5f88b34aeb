/*
 * Checks that a drawing is returned unchanged when its references stay inside it, and is refused
 * as a whole otherwise.
 */
import { expect, test } from "vitest";
import { readSvgIcon } from "./project-icon-data-uri";

/**
 * `btoa` takes only Latin-1 characters, so the drawings here must keep to those.
 */
const uri = (svg: string, type = "image/svg+xml") => `data:${type};base64,${btoa(svg)}`;

test.each([
  ["a drawing with a style sheet", "<svg><style>.a{fill:url(#g);mask:url('#m')}</style><use href='#a'/></svg>", true],
  ["a picture from elsewhere", '<svg><image href="https://x.test/a.png"/></svg>', false],
  ["a style sheet from elsewhere", "<svg><style>@import 'https://x.test'</style></svg>", false],
  ["a fill from elsewhere", '<svg><path fill="url(https://x.test/a#g)"/></svg>', false],
  ["a fill after more blanks than anyone waits for", `<svg><path fill="url(${" ".repeat(500_000)}a)"/></svg>`, false],
  ["a part from elsewhere", '<svg><use xlink:href = "//x.test/a"/></svg>', false],
])("a phone draws only what the icon itself holds: %s", (_, svg, isDrawn) => {
  // The type is in capitals to show that its case does not matter.
  expect(readSvgIcon(uri(svg, "IMAGE/svg+xml"))).toBe(isDrawn ? svg : null);
});
