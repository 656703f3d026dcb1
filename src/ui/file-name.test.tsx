import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { FileName } from "./file-name";

test.each([
  ["quarterly report v12.pdf", "quarterly repor|t v12.pdf"],
  ["第三四半期の売上報告書の最終版です.pdf", "第三四半期の売上報告書の|最終版です.pdf"],
  ["تقرير المصنعين.txt", "تقرير المصنعين|.txt"],
  ["तिमाही बिक्री सूचियाँ 2026.txt", "तिमाही बिक्री सूचियाँ| 2026.txt"],
  ["مسودةالتقريرالسنوي", "مسودةالتقريرالسنوي|"],
  ["report v12 \u202efdp.exe", "report v1|2 fdp.exe"], // Not disguised as "exe.pdf".
])("splits %s only where its letters keep their shape", (name, parts) => {
  const markup = renderToStaticMarkup(<FileName name={name} />);
  expect(
    [...markup.matchAll(/>([^<>]*)<\/span>/g)]
      .map(([, text]) => text)
      .slice(0, 2)
      .join("|"),
  ).toBe(parts);
});
