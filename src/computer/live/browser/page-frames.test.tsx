// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { HtmlFilePage } from "./page-frames";

test.each([
  { path: "/home/ada/shop/page.html", says: "If it is on your own computer", buttons: 1 },
  { path: "/workspace/page.html", says: "the computer is asleep", buttons: 0 },
])("a page that can't be read says where it may be ($path)", async ({ path, says, buttons }) => {
  const file = { path, verb: "Read", stepId: "s", writing: false } as const;
  await renderPage(<HtmlFilePage file={file} loaded={{ failed: true }} title="" />);
  expect(document.body.textContent).toContain(says);
  expect(document.querySelectorAll("button")).toHaveLength(buttons);
});

test.each([
  { page: '<link rel="stylesheet" href="style.css"><h1>Shop</h1>', hasNotice: true },
  { page: "<style>h1 { color: teal }</style><h1>Shop</h1>", hasNotice: false },
])("a page on the user's own computer says that its styles are missing, if it has any ($page)", async (tested) => {
  const file = {
    path: "C:\\Users\\Ada\\shop\\page.html",
    content: tested.page,
    verb: "Written",
    stepId: "s",
    writing: false,
  } as const;
  const page = await renderPage(<HtmlFilePage file={file} loaded={{ failed: true }} title="" />);
  expect(document.querySelector("iframe")).not.toBeNull();
  expect(document.querySelector("[role=status]") !== null).toBe(tested.hasNotice);
  await page.unmount();
});
