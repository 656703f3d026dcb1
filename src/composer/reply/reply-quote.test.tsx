import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { ReplyQuote } from "./reply-quote";

test.each([
  ['Look \n here\n\n<attached-image path="a.png" name="a" />', "Look\nhere [image] "],
  ['<pasted-text index="1">\nlog\n</pasted-text>', "log "],
  ["Done!\n[[confetti]]", "Done! "],
  ["# Plan\n- *one* `two`\n- ~~three~~", 'Plan <em>one</em> <code class="fact">two</code> … '],
])("%j is quoted as %j", (text, quote) => {
  expect(renderToStaticMarkup(<ReplyQuote text={text} />)).toBe(quote);
});
