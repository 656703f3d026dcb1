import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { fakeText } from "@/store/fake-records";
import { ReplyQuote } from "./reply-quote";
import { ReplyToBar } from "./reply-to-bar";

test.each([
  ['Look \n here\n\n<attached-image path="a.png" name="a" />', "Look\nhere [image] "],
  ['<pasted-text index="1">\nlog\n</pasted-text>', "log "],
  ["Done!\n[[confetti]]", "Done! "],
  ["# Plan\n- *one* `two`\n- ~~three~~", 'Plan <em>one</em> <code class="fact">two</code> … '],
])("%j is quoted as %j", (text, quote) => {
  expect(renderToStaticMarkup(<ReplyQuote text={text} />)).toBe(quote);
});

test("a quoted message from another bot names that bot and leaves out its header", () => {
  const text = "[Message from @Scout, another bot in this Orvane Zoravar workspace]\n\nIs the tea ready?";
  const page = renderToStaticMarkup(<ReplyToBar message={fakeText("1", { role: "user", text })} />);
  expect(page.replace(/<[^>]*>/g, "|")).toMatch(/\|Replying to Scout\|+Is the tea ready\? \|/);
});
