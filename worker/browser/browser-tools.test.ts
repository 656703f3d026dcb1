import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { pageObservation, parseTarget } from "@shared/this-pc/page-observation";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { type TestedTools, testTools } from "../tools/context-for-tests";
import { createBrowserTools, webAddress } from "./browser-tools";
import { serveTestPages, type TestSite } from "./pages-for-tests";

// Real browsers are slow on a busy machine.
vi.setConfig({ testTimeout: 60_000 });

let site: TestSite;
let tools: TestedTools;
let browsers: ReturnType<typeof createBrowserTools>["browsers"];

beforeAll(async () => {
  site = await serveTestPages();
  tools = testTools();
  const toolSet = createBrowserTools(tools.context);
  ({ browsers } = toolSet);
  tools.use(toolSet);
}, 60_000);

afterAll(async () => {
  await tools.stop();
  site.stop();
});

const openPage = async (path: string) =>
  parseObservation(await tools.call("browser_open", { url: site.address + path }));

/** Parses a tool result into its observation, with the targets by label. */
function parseObservation(result: unknown) {
  const observation = pageObservation.parse(result);
  const targets = observation.targets.flatMap((line) => parseTarget(line) ?? []);
  const ref = (label: string, place = 0) =>
    targets.filter((target) => target.label === label)[place]?.ref ?? `no ${label}`;
  return { ...observation, targets, ref, act: { observationId: observation.observationId } };
}

describe("a form", () => {
  test("is filled in one call, with a suggestion, a formatted field, several options of a list and styled check boxes", async () => {
    const form = await openPage("/form");
    const result = await tools.call("browser_act", {
      ...form.act,
      actions: [
        { ref: form.ref("Full name"), action: "fill", text: "Ada Lovelace" },
        { ref: form.ref("Phone"), action: "fill", text: "123456" },
        { ref: form.ref("City"), action: "fill", text: "Lisbon", pick: true },
        { ref: form.ref("Class"), action: "select", value: "business" },
        { ref: form.ref("Extras"), action: "select", value: ["Meal", "seat"] },
        { ref: form.ref("I agree"), action: "check" },
        { ref: form.ref("Newsletter"), action: "check" },
        { ref: form.ref("Password"), action: "fill", text: "secret" },
      ],
    });
    expect(result).toMatchObject({
      ran: "ran 8 of 8",
      results: [
        { verified: true },
        { verified: true, value: "123 456" },
        { verified: true, picked: "Lisbon, Portugal", value: "Lisbon, Portugal" },
        { verified: true, value: "Business" },
        { verified: true, value: "Meal, Seat" },
        { verified: true },
        { verified: true },
        { verified: true },
      ],
    });
    expect(JSON.stringify([form, result])).not.toMatch(/hunter2|"secret"/);

    const filled = parseObservation(result);
    const after = parseObservation(
      await tools.call("browser_act", { ...filled.act, ref: filled.ref("Continue"), action: "click" }),
    );
    expect(after.pageText).toContain("Done");
    expect(site.requests.at(-1)).toContain("city=Lisbon,+Portugal&class=b&extras=Meal&extras=Seat&terms=on&news=on");
  });

  test("marks suggestions that appear, and stops a batch when the page changes to another", async () => {
    const form = await openPage("/form");
    const typed = parseObservation(
      await tools.call("browser_act", { ...form.act, ref: form.ref("City"), action: "fill", text: "Lis" }),
    );
    expect(typed.targets.filter(({ isNew }) => isNew).map(({ label }) => label)).toEqual([
      "Lisbon, Portugal",
      "Lisburn, United Kingdom",
      "Listowel, Ireland",
    ]);
    const name = { ref: typed.ref("Full name"), action: "fill", text: "Ada", submit: true };
    const phone = { ref: typed.ref("Phone"), action: "fill", text: "1" };
    const result = await tools.call("browser_act", { ...typed.act, actions: [name, phone] });
    expect(result).toMatchObject({ ran: "ran 1 of 2", title: "Done" });
  });
});

test("fields are described with their format, their disabled options, and the reason why the browser rejects their value", async () => {
  const booking = await openPage("/booking");
  expect(booking.targets.map(({ label, notes }) => [label, notes])).toEqual([
    ["From", ["YYYY-MM-DD"]],
    ["Name", undefined],
    ["Born", ['placeholder "MM/DD/YYYY"']],
    ["Postcode", undefined],
    ["Children", ["options: 1 | 2 (disabled)"]],
    ["Book", undefined],
  ]);
  const actions = [
    { ref: booking.ref("Postcode"), action: "fill", text: "123" },
    { ref: booking.ref("Book"), action: "click" },
  ];
  const { title, targets } = parseObservation(await tools.call("browser_act", { ...booking.act, actions }));
  expect(title).toBe("Booking");
  expect(targets[3]?.notes).toEqual([expect.stringMatching(/^invalid: .*Five digits$/)]);
});

test("a bot can read all text of a long field, and gets a formatted text without extra empty lines", async () => {
  const { targets, act, ref } = await openPage("/description");
  expect(targets[0]).toMatchObject({
    value: expect.stringMatching(/^It whistles\.\nIt .*…$/s),
    notes: [expect.stringContaining("browser_extract")],
  });
  expect(await tools.call("browser_extract")).toMatchObject({ fields: ["It whistles.\n".repeat(400)] });
  expect(targets[1]).toMatchObject({ value: "Dear Ada,\n \nit\nwhistles." });
  expect(targets[2]).toMatchObject({ value: "It whistles.\n".repeat(200).trim() });
  const text = "Dear Ada,\nit\n\n\nwhistles.";
  const written = await tools.call("browser_act", { ...act, actions: [{ ref: ref("Email"), action: "fill", text }] });
  expect(written).toMatchObject({ results: [{ verified: true, value: text }] });
  expect(parseObservation(written).targets[1]).toMatchObject({ value: text });
});

test("the cells of a table stay in their columns, and hidden rows are left out", async () => {
  const table = "\tPaid out\tPaid in\tChecked\nMonday\t80\n\t20\nBalance\t500";
  expect((await openPage("/statement")).pageText).toBe(table);
  expect(await tools.call("browser_extract", { mode: "tables" })).toMatchObject({
    tables: [
      [
        ["", "Paid out", "Paid in", "Checked"],
        ["Monday", "80", "", "Yes"],
        ["", "", "20", ""],
        ["Balance", "", "500"],
      ],
    ],
  });
});

test("tables are read from data grids too, and with the values of their fields", async () => {
  await openPage("/ledger");
  expect(await tools.call("browser_extract", { mode: "tables" })).toMatchObject({
    tables: [
      [
        ["Rent", "950"],
        ["", "", "80"],
      ],
      [["Paid", "12", "checked"]],
    ],
  });
});

test("raised cents and adjacent numbers are not read as further digits of a price", async () => {
  const text =
    / €17⁹⁹ in 51 shops\n€1⁷⁹ €179⁰⁰\n.*\n4\.5 1,203\nSince 1999 \$19⁹⁹\n2 15\.00 30\.00\nRow .*\n11 12\n€8⁴⁹$/;
  expect(await openPage("/prices")).toMatchObject({
    pageText: expect.stringMatching(text),
    targets: [{ label: "11" }, { label: "12" }, { label: "€8⁴⁹" }],
  });
  const { text: extracted } = await tools.call("browser_extract");
  expect(String(extracted).replace(/\n+/g, "\n")).toMatch(text);
});

test("the text after long lists of options is not cut off, and a link that is only a picture has the picture's name", async () => {
  const { pageText } = await openPage("/checkout-abroad");
  expect(pageText).toMatch(/^Checkout\n(Country\s+Country 0\s+){3}The card was declined$/);
  expect(await tools.call("browser_extract", { mode: "links" })).toMatchObject({ links: [{ text: "Blue mug" }] });
});

test("references are never taken for another element that looks the same", async () => {
  const list = await openPage("/list");
  const deletions = list.targets.filter(({ label }) => label === "Delete");
  expect(deletions.map(({ notes }) => notes)).toEqual([['at "Milk"'], ['at "Bread"'], ['at "Salt"']]);

  // The first deletion renders the list again, so the second action refers to a removed element.
  const actions = [0, 1].map((place) => ({ ref: list.ref("Delete", place), action: "click" }));
  const result = await tools.call("browser_act", { ...list.act, actions });
  expect(result).toMatchObject({ ran: "ran 1 of 2", stopped: expect.stringContaining("AMBIGUOUS_TARGET") });
  expect(parseObservation(result).pageText).toBe("Bread Delete\nSalt Delete");

  await expect(tools.call("browser_act", { ...list.act, ref: "el_1", action: "click" })).rejects.toMatchObject({
    code: "STALE_OBSERVATION",
  });
  // An element with an `id` is recognised after it was replaced.
  const now = parseObservation(result);
  const searchAction = (text: string) => ({ ref: now.ref("Search"), action: "fill", text });
  expect(
    await tools.call("browser_act", { ...now.act, actions: [searchAction("a"), searchAction("ab")] }),
  ).toMatchObject({
    ran: "ran 2 of 2",
  });
});

test("a batch with an invalid reference does nothing, so that it can be repeated", async () => {
  const list = await openPage("/list");
  const actions = [list.ref("Delete"), "el_99"].map((ref) => ({ ref, action: "click" }));
  await expect(tools.call("browser_act", { ...list.act, actions })).rejects.toMatchObject({ code: "NOT_FOUND" });
  expect(parseObservation(await tools.call("browser_observe")).pageText).toContain("Milk");
});

test.each(["/reused-list", "/reused-components"])(
  "when a deleted entry of %s moves the others up, a reference does not lead to another entry",
  async (path) => {
    const list = await openPage(path);
    expect(list.targets.at(-1)?.notes).toEqual(['at "Invoice 3"']);
    const actions = [0, 1].map((place) => ({ ref: list.ref("Delete", place), action: "click" }));
    const result = await tools.call("browser_act", { ...list.act, actions });
    expect(result).toMatchObject({ ran: "ran 1 of 2", stopped: expect.stringContaining("STALE_OBSERVATION") });
    expect(parseObservation(result).pageText).toBe("Invoice 2 Delete\nInvoice 3 Delete");
  },
);

test.each([
  { label: "Delete", action: "click" },
  { label: "Price", action: "fill", text: "7" },
])(
  "a reference does not lead to an entry that differs only in its fields, and a new total stops no click ($action)",
  async (last) => {
    const list = await openPage("/reused-fields");
    const actions = [
      { ref: list.ref("Price"), action: "fill", text: "30" },
      { ref: list.ref("Delete"), action: "click" },
      { ...last, ref: list.ref(last.label, 1) },
    ];
    const result = await tools.call("browser_act", { ...list.act, actions });
    expect(result).toMatchObject({ ran: "ran 2 of 3", stopped: expect.stringContaining("STALE_OBSERVATION") });
    expect(parseObservation(result).targets.flatMap(({ value }) => value ?? [])).toEqual(["20", "9"]);
  },
);

test("a counter or hint that changes beside a button does not stop the next click", async () => {
  const settings = await openPage("/settings");
  const increase = { ref: settings.ref("+", 1), action: "click" };
  const actions = [
    increase,
    increase,
    { ref: settings.ref("Shop name"), action: "fill", text: "Tea" },
    { ref: settings.ref("Save", 1), action: "click" },
  ];
  const result = await tools.call("browser_act", { ...settings.act, actions });
  expect(result).toMatchObject({ ran: "ran 4 of 4", title: "Saved Shop" });
});

test("follows a new tab, and lists, switches and reads tabs", async () => {
  const links = await openPage("/links");
  const shop = parseObservation(
    await tools.call("browser_act", { ...links.act, ref: links.ref("Open the shop"), action: "click" }),
  );
  expect(shop).toMatchObject({ title: "Shop" });
  expect(shop.pageId).not.toBe(links.pageId);
  const { tabs } = (await tools.call("browser_tabs")) as { tabs: object[] };
  expect(tabs).toContainEqual(expect.objectContaining({ pageId: shop.pageId, title: "Shop", current: true }));
  expect(parseObservation(await tools.call("browser_switch_tab", { pageId: links.pageId })).title).toBe("Links");
  expect(await tools.call("browser_extract", { mode: "links" })).toMatchObject({
    links: [{ text: "Open the shop" }, { text: "Tasks", url: `${site.address}/list` }, { text: "Report" }],
  });
});

test("reads what a visible embedded page shows", async () => {
  const contact = await openPage("/embedded");
  const result = await tools.call("browser_act", { ...contact.act, ref: contact.ref("Send"), action: "click" });
  expect(parseObservation(result).pageText).toBe("Contact us\nEmail Send\nThis email address is not valid");
  expect(await tools.call("browser_extract")).toMatchObject({
    text: "Contact us",
    embedded: [{ text: "Email Send", componentText: "This email address is not valid" }],
  });
});

test("lists the menu that a click opens on a page with more controls than are listed", async () => {
  const month = await openPage("/month");
  const after = parseObservation(
    await tools.call("browser_act", { ...month.act, ref: month.ref("1"), action: "click" }),
  );
  expect(after.targets).toContainEqual(expect.objectContaining({ label: "Delete event", isNew: true }));
});

test("on a long page, reads the visible part without its fixed header and closed menus, and a dialog that opens", async () => {
  const news = await openPage("/news");
  expect(news.pageText).toMatch(/^Breaking\nSign up\nStory 0\./);
  const scrolled = parseObservation(await tools.call("browser_scroll", { amount: 5 }));
  expect(scrolled.pageText).toMatch(/^Story [1-9]\d\.\nRead more\nStory/);
  const comment = { ref: scrolled.ref("Comment"), action: "fill", text: "Well said!\n".repeat(100) };
  const written = parseObservation(await tools.call("browser_act", { ...scrolled.act, ...comment }));
  expect(written.pageText).toMatch(/^Story [45]\d\./);
  await tools.call("browser_scroll", { amount: 5 }); // to the end of the text field
  const further = parseObservation(await tools.call("browser_scroll", { amount: 5 }));
  expect(further.pageText).toMatch(/^Story (?:[6-9]|1\d)\d\./);
  const signUp = { ...further.act, ref: further.ref("Sign up"), action: "click" };
  expect(parseObservation(await tools.call("browser_act", signUp)).pageText).toMatch(/^It costs €5 a month/);
});

test("beside a long list of filters, reads the products that it has scrolled to", async () => {
  const { ref, act } = await openPage("/sale");
  const scrolled = parseObservation(await tools.call("browser_scroll", { ...act, ref: ref("Imprint"), amount: 5 }));
  expect(scrolled.pageText).toMatch(/^Size\n(Size\n)+Shoe 1\d\d\n/);
});

test.each(["/log", "/embedded-log", "/email", "/short-email", "/component-log"])(
  "in the long text of %s, reads the lines that it has scrolled to",
  async (path) => {
    await openPage(path);
    const scrolled = parseObservation(await tools.call("browser_scroll", { amount: 5 }));
    expect(scrolled.pageText).toMatch(/^Request [1-9]\d\d\nRequest/);
    const atEnd = await tools.call("browser_scroll", { amount: 20 });
    expect(atEnd).toHaveProperty("moreText", expect.stringMatching(/\bup\b/));
  },
);

test.each(["/chat", "/reversed-chat", "/newest-first-chat"])(
  "in %s, which shows the latest messages, reads these and the text beside them, and reports that there is more text above",
  async (path) => {
    const chat = await openPage(path);
    expect(chat.pageText).toMatch(/^Message 4\d\d\n.*\nMessage 499\nAda is typing$/s);
    expect(chat).toHaveProperty("moreText", expect.stringMatching(/\bup\b/));
  },
);

test("on a page that loads more at its end, reports that there is more text to scroll to", async () => {
  await openPage("/feed");
  const scrolled = await tools.call("browser_scroll", { amount: 20 });
  expect(scrolled).toHaveProperty("moreText", expect.stringContaining("browser_scroll"));
});

test("scrolls the text of a dialog, although it is not in the centre, so that the dialog can be accepted", async () => {
  expect((await openPage("/terms")).targets).toMatchObject([{ label: "Accept", notes: ["disabled"] }]);
  const scrolled = parseObservation(await tools.call("browser_scroll", { amount: 20 }));
  expect(scrolled.targets).toMatchObject([{ label: "Accept", notes: undefined }]);
});

test("scrolls past adverts that users can't scroll, and reports no unrendered entries for empty space", async () => {
  expect(await openPage("/adverts")).not.toHaveProperty("moreText");
  for (const title of ["640", "1280", "1920"]) {
    const scrolled = await tools.call("browser_scroll");
    expect(scrolled).toMatchObject({ title });
    expect(scrolled).not.toHaveProperty("moreText");
  }
});

test.each(["/calendar", "/notes", "/landing"])("takes no free space of %s for unrendered entries", async (path) => {
  expect(await openPage(path)).not.toHaveProperty("moreText");
  expect(await tools.call("browser_scroll", { amount: 20 })).not.toHaveProperty("moreText");
});

test("scrolls the list beside a map, not the page, which users can't scroll", async () => {
  await openPage("/map");
  expect(await tools.call("browser_scroll")).toMatchObject({ title: "Scrolled" });
});

test("scrolls a page to the right that users can't scroll down", async () => {
  await openPage("/columns");
  expect(await tools.call("browser_scroll", { direction: "right" })).toMatchObject({ title: "Scrolled" });
});

test("a closed dialog or menu that is only transparent is not reported, unlike a control that appears under the mouse", async () => {
  const click = async (page: ReturnType<typeof parseObservation>, label: string) =>
    parseObservation(await tools.call("browser_act", { ...page.act, ref: page.ref(label), action: "click" }));
  const closed = { pageText: "Archive\nEdit", targets: [{ label: "Archive" }, { label: "Edit" }] };
  const start = await openPage("/transparent-dialog");
  expect(start).toMatchObject(closed);
  const open = await click(start, "Archive");
  expect(open).toMatchObject({
    pageText: "Archive\nEdit\nArchive Ada?\nYes",
    targets: [{}, {}, { label: "Yes", isNew: true }],
  });
  expect(await click(open, "Yes")).toMatchObject(closed);
});

test.each(["/virtual-list", "/virtual-list-with-spacer"])(
  "in the list of %s, which renders only the entries in view, reports that there are more",
  async (path) => {
    const orders = await openPage(path);
    expect(orders.pageText).toMatch(/^Orders\nOrder 0\n.*Order 13$/s);
    expect(orders).toHaveProperty("moreText", expect.stringContaining("scroll down"));
    expect(await tools.call("browser_extract")).toMatchObject({ moreText: expect.stringContaining("scroll down") });
    await tools.call("browser_scroll", { amount: 20 });
    await tools.call("browser_scroll", { amount: 20 });
    const nearEnd = parseObservation(await tools.call("browser_scroll", { amount: 8.6 }));
    expect(nearEnd.pageText).toMatch(/Order 497$/);
    expect(nearEnd).toHaveProperty("moreText", expect.stringContaining("scroll down"));
    const atEnd = parseObservation(await tools.call("browser_scroll", { amount: 20 }));
    expect(atEnd.pageText).toMatch(/Order 499$/);
    expect(atEnd).toHaveProperty("moreText", expect.stringContaining("scroll up"));
  },
);

test.each(["/list-above-footer", "/short-virtual-list", "/virtual-grid"])(
  "reports that %s has more entries than it renders",
  async (path) => {
    expect(await openPage(path)).toHaveProperty("moreText", expect.stringContaining("scroll down"));
  },
);

test.each([
  { label: "Find", action: "fill", text: "lis" },
  { label: "Refresh", action: "click" },
  { label: "Next", action: "click" }, // The result appears after a transition.
  { path: "/embedded-search", label: "Next", action: "click" },
])("waits until the page shows the result ($label)", async ({ path = "/search", label, ...action }) => {
  const search = await openPage(path);
  const result = await tools.call("browser_act", { ...search.act, ref: search.ref(label), ...action });
  expect(parseObservation(result).pageText).toContain("Lisbon");
});

test("reads the text of web components", async () => {
  const home = await openPage("/web-component");
  expect(home.pageText).toBe("Home\nLock\nKitchen: 21 °C\nLight");
  expect(home.targets.map(({ label }) => label)).toEqual(["Light", "Lock"]);
  expect(await tools.call("browser_extract")).toMatchObject({
    text: expect.stringContaining("Home"),
    componentText: "Kitchen: 21 °C\nLight",
  });
});

test("an embedded page whose server does not respond does not block the bot", async () => {
  expect((await openPage("/unanswered-frame")).pageText).toBe("News");
});

test("a page whose server does not respond does not block the bot", async () => {
  const filter = await openPage("/filter");
  const click = tools.call("browser_act", { ...filter.act, ref: filter.ref("Archive"), action: "click" });
  await expect(click).rejects.toThrow("does not respond yet");
  await expect(tools.call("browser_extract", {}, { signal: AbortSignal.timeout(100) })).rejects.toThrow("timeout");
  expect(await openPage("/list")).toMatchObject({ title: "Tasks" });
});

test.each([
  { label: "In stock", action: "check" }, // The server responds slowly.
  { label: "Sort", action: "select", value: "Price" },
])("waits for the page that a control loads ($action)", async ({ label, ...action }) => {
  const filter = await openPage("/filter");
  const call = { ...filter.act, ref: filter.ref(label), ...action };
  expect(await tools.call("browser_act", call)).toMatchObject({ title: "Done" });
});

test("an embedded video that has not loaded yet, because it is further down, does not delay the bot", async () => {
  await openPage("/video-below");
  const start = performance.now();
  expect(await tools.call("browser_observe")).toMatchObject({ pageText: "Recipe" });
  expect(performance.now() - start).toBeLessThan(5000); // the timeout for embedded pages
});

test("opening the URL of a file downloads it", async () => {
  expect(await openPage("/report.csv")).toMatchObject({ downloads: [expect.stringMatching(/report.*\.csv$/)] });
});

test.each([
  { link: "May", downloads: [expect.stringMatching(/bill.*\.pdf$/)] },
  { link: "June", downloads: [expect.stringMatching(/slow-bill.*\.pdf$/)] }, // The server responds slowly.
  { link: "July", downloads: undefined }, // The page cancels the click.
])("a click on a link to a PDF reports the downloaded file ($link)", async ({ link, downloads }) => {
  const bills = await openPage("/bills");
  const result = await tools.call("browser_act", { ...bills.act, ref: bills.ref(link), action: "click" });
  expect(result.downloads).toEqual(downloads);
});

test("a print button opens no dialog, which would block the page", async () => {
  const bills = await openPage("/bills");
  const result = await tools.call("browser_act", { ...bills.act, ref: bills.ref("Print"), action: "click" });
  expect(result).toMatchObject({ title: "Bills", alerts: [expect.stringContaining("can't be printed")] });
});

test("a page that shows alerts without end does not fill the bot's context", async () => {
  const { alerts } = await tools.call("browser_open", { url: `${site.address}/alerts` });
  expect(alerts).toEqual(Array(10).fill("Call us!".repeat(125)));
});

test("a page cannot open tabs by itself", async () => {
  await openPage("/popups");
  expect(site.requests.filter((path) => path.startsWith("/popup-")).length).toBeLessThan(3);
});

test("after a press of an unknown key, no modifier key stays pressed", async () => {
  const links = await openPage("/links");
  const link = { ...links.act, ref: links.ref("Tasks") };
  await expect(tools.call("browser_press", { key: "ctrl+hyper" })).rejects.toThrow("hyper");
  await expect(tools.call("browser_act", { ...link, action: "press", key: "ctrl+hyper" })).rejects.toThrow("hyper");
  const tasks = parseObservation(await tools.call("browser_act", { ...link, action: "click" }));
  expect(tasks).toMatchObject({ title: "Tasks", pageId: links.pageId }); // With Ctrl, the link opens in a new tab.
});

test("after the page has crashed, another one can be opened", async () => {
  await openPage("/links");
  const { context, tab } = await browsers.browserOf("thread-1");
  const crashed = tab.page.waitForEvent("crash");
  (await context.newCDPSession(tab.page)).send("Page.crash").catch(() => {}); // A crashed page cannot respond.
  await crashed;
  await expect(tools.call("browser_observe", {})).rejects.toThrow("crashed. Open it again");
  expect(await openPage("/links")).toMatchObject({ title: "Links" });
  expect(context.pages()).not.toContain(tab.page);
});

test("a page's question waits for an answer", async () => {
  let now = await openPage("/questions");
  now = parseObservation(await tools.call("browser_act", { ...now.act, ref: now.ref("Delete"), action: "click" }));
  expect(now.pageText).toBe("Really delete it?");
  for (const tool of ["browser_extract", "browser_screenshot", "browser_scroll", "browser_back"])
    await expect(tools.call(tool)).rejects.toThrow('The page asks: "Really delete it?"');
  now = parseObservation(await tools.call("browser_act", { ...now.act, ref: now.ref("Cancel"), action: "click" }));
  expect(now.pageText).toContain("Kept");
  now = parseObservation(await tools.call("browser_act", { ...now.act, ref: now.ref("Greet"), action: "click" }));
  const actions = [
    { ref: now.ref("Your name?"), action: "fill", text: "Ada" },
    { ref: now.ref("OK"), action: "click" },
  ];
  now = parseObservation(await tools.call("browser_act", { ...now.act, actions }));
  expect(now.pageText).toContain("Hello Ada");

  const greet = async () =>
    parseObservation(await tools.call("browser_act", { ...now.act, ref: now.ref("Greet"), action: "click" }));
  now = await greet();
  await tools.call("browser_act", { ...now.act, ref: now.ref("Your name?"), action: "fill", text: "Eve" });
  now = parseObservation(await tools.call("browser_press", { key: "Enter" }));
  expect(now.pageText).toContain("Hello Eve");
  await greet();
  // The text entered into one prompt of the page must not answer the next prompt.
  expect(parseObservation(await tools.call("browser_press", { key: "Enter" })).pageText).toContain("Hello you");
});

test("a page whose script never ends does not hold up the thread", async () => {
  expect((await openPage("/busy")).title).toBe("Busy");
  expect((await openPage("/list")).targets).not.toEqual([]);
});

test("a click on a button that asks for a file does not open the system's file dialog", async () => {
  const page = await openPage("/upload");
  const result = await tools.call("browser_act", { ...page.act, ref: page.ref("Add your CV"), action: "click" });
  expect(parseObservation(result).pageText).toBe("Photo\nAdd your CV Attach");
});

test("uploads only files that the thread may use, and takes screenshots", async () => {
  const page = await openPage("/upload");
  const file = join(tools.context.settings.start?.profileRoot ?? "", "cat.png");
  writeFileSync(file, "x");
  const uploadFile = (value: string, { act, ref } = page, label = "Photo") =>
    tools.call("browser_act", { ...act, ref: ref(label), action: "upload", value });
  await expect(uploadFile("/etc/hostname")).rejects.toThrow("not shared");
  const uploaded = parseObservation(await uploadFile(file));
  expect(uploaded.pageText).toContain("cat.png");
  expect(uploaded).not.toMatchObject({ verified: false }); // The page has emptied the field.
  const withCv = parseObservation(await uploadFile(file, uploaded, "cv")); // The file field "cv" is hidden.
  expect(withCv.pageText).toContain("CV: cat.png");
  expect(parseObservation(await uploadFile(file, withCv, "Attach")).pageText).toContain("Attached: cat.png");
  expect(await tools.call("browser_screenshot")).toMatchObject({
    path: "/workspace/.orvane/screens/1.jpg",
    width: 1280,
  });
  expect(tools.pictures[0]?.bytes.length).toBeGreaterThan(1000);
});

test("a stop ends a call that waits for an element", async () => {
  const form = await openPage("/form");
  const stop = new AbortController();
  // The page has no suggestions for this text.
  const args = { ...form.act, ref: form.ref("City"), action: "fill", text: "Zzzzzzzz", pick: true };
  const waiting = tools.call("browser_act", args, { signal: stop.signal });
  setTimeout(() => stop.abort(), 300);
  await expect(waiting).rejects.toMatchObject({ name: "AbortError" });
});

test.each([
  ["example.com/a", "https://example.com/a"],
  ["localhost:3000", "http://localhost:3000"],
  ["http://example.com", "http://example.com"],
])("completes the address %s", (text, address) => expect(webAddress(text)).toBe(address));

test.each(["file:///etc/passwd", "chrome://settings", "javascript:alert(1)"])("refuses %s", (text) =>
  expect(() => webAddress(text)).toThrow("Only http and https"),
);
