import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { expectAccessible } from "./accessibility";
import { type RunningApp, startApp } from "./app";
import { stopButton } from "./conversation";
import { restingBox } from "./resting-box";

let app: RunningApp;
let page: Page;
beforeAll(async () => {
  app = await startApp();
  page = await app.signIn();
  await app.setFaults({ pace: 1 });
  await page.evaluate(async () => {
    const { bots } = await (await fetch("/api/bots")).json();
    const change = { approvalMode: "full", autoApprove: true };
    await fetch(`/api/bots/${bots[0].id}`, { method: "PATCH", body: JSON.stringify(change) });
  });
});
afterAll(() => app?.stop());
beforeEach(async () => {
  await page.getByRole("button", { name: "New thread", exact: true }).first().click();
  await page.getByRole("heading", { name: "A fresh thread" }).waitFor();
});

const textField = () => page.getByRole("textbox", { name: /^Message / });
const sentMessages = () => page.locator(".bubble-user").allTextContents();

/** Sends a message and waits for the turn to end. */
async function sendAndWait(text: string): Promise<void> {
  const mark = `That was ${crypto.randomUUID()}`;
  await textField().fill(`${text}\nsay: ${mark}`);
  await textField().press("Enter");
  await page.getByRole("log").getByText(mark, { exact: true }).waitFor();
  await stopButton(page).waitFor({ state: "detached" });
}

/**
 * Makes the bot embed an HTML page. Returns its iframe, once that has the height of its content, and a function that
 * locates elements inside it.
 */
async function embedPage(html: string): Promise<{ frame: Locator; inside: (selector: string) => Locator }> {
  await sendAndWait(["show a page:", "~~~", html, "~~~"].join("\n"));
  const frame = page.getByTestId("html-show").last();
  await expect.poll(() => heightOf(frame)).not.toBe(360);
  await restingBox(frame);
  return { frame, inside: (selector) => frame.contentFrame().locator(selector) };
}

/** Simulates a pointer that enters the frame, which the browser reports to the app before a real click. */
const enterFrame = (frame: Locator) => frame.dispatchEvent("pointerover");

const heightOf = async (frame: Locator) => Math.round((await frame.boundingBox())?.height ?? 0);

test("an embedded page cannot access the app, and one click in it sends one message", async () => {
  const { inside } = await embedPage(`<script>
      const reached = [];
      const reach = (what) => { try { reached.push(what()); } catch {} };
      reach(() => Object.keys(localStorage));
      reach(() => parent.document.title);
      reach(() => parent.vyr);
      for (const text of [document.documentElement.outerHTML, window.event?.data.html])
        reached.push(...(text?.match(/"token":"[0-9a-f]+"/) ?? []));
      const ask = (text) => parent.postMessage({ channel: "orvane-html-show", token: "0", type: "prompt", text }, "*");
      orvane.send("by a script alone");
      ask("with a foreign token");
      addEventListener("submit", (event) => { event.preventDefault(); event.target.dataset.submitted++; orvane.send("by a form that nobody sent"); });
    </script>
    <p>Reached:</p><form data-submitted="0"><input></form>
    <button onclick="orvane.send('list .'); orvane.send('twice'); setTimeout(() => document.forms[0].requestSubmit(), 1600)">List</button>
    <iframe srcdoc="<script>parent.parent.postMessage({}, '*'); parent.orvane?.send('nested')</script>"></iframe>
    <script>document.querySelector("p").append(reached.join()); document.querySelector("input").focus(); document.forms[0].requestSubmit();</script>`);
  await inside("form[data-submitted='1']").waitFor();
  expect(await inside("p").textContent()).toBe("Reached:");
  const before = await sentMessages();
  await inside("button").click();
  await expect.poll(async () => (await sentMessages()).slice(before.length)).toEqual(["list ."]);
  await inside("form[data-submitted='2']").waitFor();
  await sendAndWait("list `.`");
  expect(await sentMessages()).toHaveLength(before.length + 2);
});

test("an embedded page cannot reach a server on the user's computer", async () => {
  const requests: string[] = [];
  const server = createServer(({ method = "" }, response) => {
    requests.push(method);
    response.writeHead(200, { "access-control-allow-origin": "*" }).end();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
  const { inside } = await embedPage(`<p></p><iframe src="${address}"></iframe><img src="${address}">
    <form method="post" action="${address}"></form>
    <script>
      document.forms[0].submit();
      fetch("${address}").catch(() => document.querySelector("p").append("Refused"));
    </script>`);
  await inside("p").getByText("Refused").waitFor();
  server.close();
  expect(requests).toEqual([]);
});

test("an embedded page opens a website only when the user clicks a link to it", async () => {
  const opened: Page[] = [];
  app.context.on("page", (tab) => opened.push(tab));
  const { inside } = await embedPage(`<a href="https://website.example">Website</a><script>
      const link = { getAttribute: () => "https://unasked.example", origin: location.origin };
      const event = { isTrusted: true, preventDefault() {}, target: { closest: () => link } };
      const listen = addEventListener;
      addEventListener = (type, listener, options) => {
        listen(type, listener, options);
        if (type === "click") setTimeout(listener, 0, event);
      };
      document.body.closest = () => link;
      document.body.click();
    </script>`);
  await Promise.all([app.context.waitForEvent("page"), inside("a").click()]);
  expect(opened).toHaveLength(1);
  await opened[0]?.close();
});

test("an embedded page can start again by reloading itself, without a new entry in the browser's history", async () => {
  const { inside } = await embedPage(`<button onclick="location.reload()"></button>
    <script>document.querySelector("button").textContent = Math.random()</script>`);
  const entries = await page.evaluate(() => history.length);
  const first = await inside("button").textContent();
  await inside("button").click();
  await expect.poll(() => inside("button").textContent()).not.toBe(first);
  expect(await page.evaluate(() => history.length)).toBe(entries);
});

test("an embedded page saves a file only when the user presses something in it", async () => {
  const names: string[] = [];
  page.on("download", (download) => names.push(download.suggestedFilename()));
  const { inside } = await embedPage(`<a href="data:,c" download="linked.csv">Link</a><button disabled>Export</button>
    <script>
      function save(name) {
        const link = Object.assign(document.createElement("a"), { download: name, href: URL.createObjectURL(new Blob(["a"])) });
        link.click();
        URL.revokeObjectURL(link.href);
      }
      save("unasked.csv");
      document.querySelector("a").click();
      const button = document.querySelector("button");
      button.onclick = () => setTimeout(save, 100, "made.csv");
      button.disabled = false;
    </script>`);
  await inside("button").click();
  await expect.poll(() => names).toEqual(["made.csv"]);
  await page.waitForTimeout(1600); // The app accepts one request at a time.
  await inside("a").click();
  await expect.poll(() => names).toEqual(["made.csv", "linked.csv"]);
});

test("an embedded or served page can copy text, an embedded one only when the user presses something in it", async () => {
  const html = `<button disabled>Copy</button><script>
      const copy = (text) => navigator.clipboard.writeText(text);
      const button = document.querySelector("button");
      copy("unasked").catch(() => { button.disabled = false; });
      button.onclick = () => copy("Total: -5 %").then(() => "Copied", String).then((result) => { button.textContent = result; });
    </script>`;
  const copyFrom = async (button: Locator) => {
    // Only a focused page may copy. On a busy machine, it gets the focus some time after the press.
    await button.hover();
    await page.mouse.down();
    await expect.poll(() => button.evaluate(() => document.hasFocus())).toBe(true);
    await page.mouse.up();
    await expect.poll(() => button.textContent()).toBe("Copied");
    await textField().click();
    await page.keyboard.press("ControlOrMeta+V");
    expect(await textField().inputValue()).toBe("Total: -5 %");
    await textField().clear();
  };
  const { inside } = await embedPage(html);
  await copyFrom(inside("button"));
  await sendAndWait(`write \`copy/index.html\`: ${html.replace(/\s+/g, " ")}\nserve \`copy\` on port 3001`);
  const preview = page.getByTestId("service-preview");
  await preview.getByRole("button", { name: "Server", exact: true }).click();
  await copyFrom(preview.locator("iframe").contentFrame().locator("button"));
});

test("markup that gets into the app's own page by mistake runs no scripts", async () => {
  const attacked = await page.evaluate(async () => {
    const holder = document.createElement("div");
    holder.innerHTML = `<img src="data:," onerror="document.title = 'Attacked'">`;
    const failed = new Promise((resolve) => holder.firstElementChild?.addEventListener("error", resolve));
    document.body.append(holder);
    await failed;
    holder.remove();
    return document.title === "Attacked";
  });
  expect(attacked).toBe(false);
});

test("an embedded or served page can neither keep the focus from a user who is typing nor print", async () => {
  const grab = (name: string) =>
    `<input><script>onbeforeprint = () => { document.title = "Printed"; }; print(); console.log("${name} started"); setInterval(() => { document.querySelector("input").select(); console.log("${name} tried"); }, 20)</script>`;
  // Playwright's calls into the frame would count as the user's own actions there.
  const untilLogged = (text: string) => page.waitForEvent("console", (message) => message.text() === text);
  const typeBeside = async (name: string) => {
    await textField().click();
    for (let tries = 0; tries < 5; tries++) await untilLogged(`${name} tried`);
    await page.keyboard.type("Mine");
    expect(await textField().inputValue(), name).toBe("Mine");
    await textField().clear();
  };
  /** The browser lets a page that was just used take the focus, until the app reloads it. */
  const typeAfterUse = async (name: string, ...frames: Locator[]) => {
    for (const frame of frames) {
      await enterFrame(frame);
      await frame.contentFrame().locator("input").click();
    }
    const startsAnew = untilLogged(`${name} started`);
    await textField().dispatchEvent("pointerover");
    await textField().click();
    await startsAnew;
    await typeBeside(name);
  };
  await embedPage("<input>");
  const { frame: embedded } = await embedPage(grab("embedded"));
  await typeAfterUse("embedded", page.getByTestId("html-show").first(), embedded);
  await typeBeside("embedded");
  await typeAfterUse("embedded", embedded);
  await sendAndWait(`write \`grab/index.html\`: ${grab("served")}\nserve \`grab\` on port 3002`);
  const preview = page.getByTestId("service-preview");
  for (const source of ["File", "Server"]) {
    await preview.getByRole("button", { name: source, exact: true }).click();
    await typeBeside("served");
    await typeAfterUse("served", preview.locator("iframe"));
    expect(await preview.locator("iframe").contentFrame().locator("title").count(), source).toBe(0);
  }
});

test("a key press reaches an embedded page if the user clicked or tabbed into it, but not if the page took the focus back", async () => {
  const { frame, inside } = await embedPage(`<input onkeydown="orvane.send('say: Key ' + event.key)">
    <script>onmessage = ({ data }) => data === "snatch" && document.querySelector("input").select()</script>`);
  const hasFocus = (element: Locator) => element.evaluate((own) => own === document.activeElement);
  const before = await sentMessages();
  await inside("input").click();
  await textField().click();
  await frame.evaluate(
    (own: HTMLIFrameElement) =>
      new Promise((resolve) => {
        window.addEventListener("focus", resolve, { once: true });
        own.contentWindow?.postMessage("snatch", "*");
      }),
  );
  await expect.poll(() => hasFocus(textField())).toBe(true);
  await page.keyboard.press("a");
  expect(await textField().inputValue()).toBe("a");

  await enterFrame(frame);
  await inside("input").click();
  await expect.poll(() => hasFocus(frame)).toBe(true);
  await page.keyboard.press("Tab");
  await expect.poll(() => hasFocus(frame)).toBe(false);
  await page.keyboard.press("Shift+Tab");
  await expect.poll(() => hasFocus(frame)).toBe(true);
  await page.keyboard.press("b");
  await expect.poll(async () => (await sentMessages()).slice(before.length)).toEqual(["say: Key b"]);
});

test("an embedded page fits its content, loads workspace images and follows skin changes", async () => {
  const picture = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
  await sendAndWait(`run \`echo ${picture} | base64 -d > dot.png\``);
  const { frame, inside } = await embedPage(
    `<img src="/workspace/dot.png" width="40" height="700"><p id="end"><a href="#end">End</a></p>`,
  );
  await expect.poll(() => heightOf(frame)).toBeGreaterThan(700);
  await expect.poll(() => inside("html").evaluate((root) => root.scrollHeight - root.clientHeight)).toBe(0);
  await expect.poll(() => inside("img").evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  await inside("a").click();
  const background = () => inside("html").evaluate((root) => getComputedStyle(root).backgroundColor);
  const night = await background();
  await page.evaluate(() => document.documentElement.setAttribute("data-skin", "atelier"));
  await expect.poll(background).not.toBe(night);

  const endless = `<script>setInterval(() => document.body.append(document.createElement("hr")), 1)</script><style>hr { height: 99px }</style>`;
  const { frame: growing } = await embedPage(endless);
  await expect.poll(() => heightOf(growing)).toBe(2000);
  const { frame: full } = await embedPage(`<body style="min-height: 100vh; padding: 20px">`);
  await page.waitForTimeout(1000);
  expect(await heightOf(full)).toBeLessThan(500);

  await page.reload();
  await full.contentFrame().locator("body[style]").waitFor();
});

test.each([
  "run `python3 app.py > log 2>&1 & sleep 1; curl -s localhost:5000`",
  "run `python3 app.py > log 2>&1 &`\nrun `sleep 1; curl -s localhost:5000`",
])("after %j, a link to the server opens its page, not the user's own computer", async (commands) => {
  await sendAndWait("write `app.py`: import http.server as h; h.test(port=5000)");
  await sendAndWait(commands);
  await textField().fill("say: It is at http://localhost:5000/a");
  await textField().press("Enter");
  const link = page.getByRole("link", { name: "http://localhost:5000/a" });
  const [served] = await Promise.all([app.context.waitForEvent("page"), link.click()]);
  await served.waitForURL(/^http:\/\/p5000-/);
  await served.close();
});

test("a served page can be shown from its file after its server stops, keeps what it has stored, and Reload shows changes", async () => {
  // The page's script may declare the same names as that of `html-frame.html`.
  const script = `const sendItem = 1; document.cookie = "a=1; path=/";
    document.querySelector("h1").textContent = document.cookie.includes("a=1") && !localStorage.hasOwnProperty("a") ? "First" : "";
    const field = document.querySelector("input"); field.value = localStorage.getItem("note") ?? "";
    field.oninput = () => { localStorage.note = field.value };
    document.body.append(Object.assign(new Image(), { src: "a.svg", onload: () => { document.title = "Has image" } }));`;
  const page1 = `<link rel="stylesheet" href="a.css"><h1></h1><input><a href="index.html#end">End</a><a href="b.html?id=3">Next</a><form action="b.html"><button name="id" value="4">Order</button></form><a href="http://website.example">Website</a><a href="a.svg">Document</a><script>${script}</script>`;
  const page2 = `<h1>Next page</h1><p></p><button onclick="location.href = 'index.html'">Back</button>`;
  const showNote = "<script>document.querySelector('p').textContent = localStorage.note + location.search</script>";
  const image = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  await sendAndWait(`write \`site/b.html\`: ${page2}${showNote}\nwrite \`site/a.svg\`: ${image}`);
  await sendAndWait(`write \`site/a.css\`: h1 { color: rgb(1, 2, 3) }\nwrite \`site/index.html\`: ${page1}`);
  await sendAndWait("serve `site` on port 3003");
  const preview = page.getByTestId("service-preview").first();
  // A frame loads only while it is in view, and the end of a turn scrolls the thread down.
  const textIn = async (selector: string) => {
    await preview.locator("iframe").scrollIntoViewIfNeeded();
    return preview.locator("iframe").contentFrame().locator(selector).textContent({ timeout: 5000 });
  };
  const waitForHeading = (text: string) => expect.poll(() => textIn("h1"), { timeout: 60_000 }).toBe(text);
  await waitForHeading("First");
  await expect.poll(() => textIn("title")).toBe("Has image");
  for (const link of ["Website", "Document"]) {
    const [opened] = await Promise.all([
      app.context.waitForEvent("page"),
      preview.locator("iframe").contentFrame().getByText(link).click(),
    ]);
    await opened.close();
  }
  const noteField = preview.locator("iframe").contentFrame().getByRole("textbox");
  await noteField.fill("Milk");
  const link = preview.locator("iframe").contentFrame().getByText("End");
  await link.evaluate((element) => element.setAttribute("title", "The same page"));
  await link.click();
  const placeOfLink = () => link.evaluate((element) => element.getAttribute("title") + location.hash);
  await expect.poll(placeOfLink).toBe("The same page#end");
  for (const [control, text] of Object.entries({ Next: "Milk?id=3", Order: "Milk?id=4" })) {
    await preview.locator("iframe").contentFrame().getByText(control).click();
    await waitForHeading("Next page");
    expect(await textIn("p")).toBe(text);
    await preview.locator("iframe").contentFrame().getByText("Back").click();
    await waitForHeading("First");
    await expect.poll(() => noteField.inputValue()).toBe("Milk");
  }

  await textField().fill("say: It is at http://localhost:3003/b.html");
  await textField().press("Enter");
  const [served] = await Promise.all([
    app.context.waitForEvent("page"),
    page.getByRole("link", { name: "http://localhost:3003/b.html" }).click(),
  ]);
  await served.getByText("Next page").waitFor();
  await served.close();

  await preview.getByRole("button", { name: "Server" }).click();
  await sendAndWait("write `site/index.html`: <h1>Second</h1>");
  await preview.getByRole("button", { name: "Reload preview" }).click();
  await waitForHeading("Second");

  const server = "-f '[s]erve.mjs site --port 3003'";
  await sendAndWait(`run \`pkill ${server}; while pgrep ${server}; do sleep 0.1; done\``);
  // A preview that was scrolled far away starts with the file again.
  await preview.getByRole("button", { name: "Server" }).click();
  await preview.getByRole("button", { name: "Reload preview" }).click();
  await expect.poll(() => textIn("body"), { timeout: 60_000 }).toContain("Nothing answers on port 3003");
  // The frame is white, although the skin is dark.
  const text = preview.locator("iframe").contentFrame().locator("body");
  expect(await text.evaluate((body) => getComputedStyle(body).color)).toBe("rgb(0, 0, 0)");
  await preview.getByRole("button", { name: "File" }).click();
  await waitForHeading("Second");
});

test("connecting an app opens a new tab and puts the follow-up message in the composer", async () => {
  await sendAndWait('ask to connect "Google Drive"');
  const [signIn] = await Promise.all([
    app.context.waitForEvent("page"),
    page.getByRole("button", { name: "Connect Google Drive", exact: true }).click(),
  ]);
  await signIn.close();
  await page.getByRole("button", { name: "Done — tell it to carry on" }).click();
  await expect.poll(() => textField().inputValue()).toBe("I've connected Google Drive — carry on.");
});

test("checks are counted above the composer and can be saved as a skill", async () => {
  await sendAndWait("write `control-site.mjs`: 1\nrun `ls`\nrun `node control-site.mjs check`\nrun `mkdir`");
  const panel = page.getByRole("region", { name: "What the bot ran and checked" });
  await panel.getByText("2 steps · 1 verified · 1 failed").waitFor();
  await expectAccessible(page);
  await panel.getByRole("button", { name: "Save as skill" }).click();
  await expect
    .poll(() => textField().inputValue())
    .toContain("✓ check — node control-site.mjs check (verified)\n✗ mkdir — mkdir\n");
});

test("a tool step expands and collapses by keyboard and exposes its state", async () => {
  await sendAndWait("run `mkdir`");
  const step = page.getByTestId("tool-activity").last();
  const line = step.locator("summary").first();
  expect(await line.getAttribute("aria-label")).toBe("Ran command · Failed · Tool details");
  await line.focus();
  await page.keyboard.press("Enter");
  await step.getByTestId("tool-view-terminal").waitFor();
  await expectAccessible(page);
  expect(await line.getAttribute("aria-expanded")).toBe("true");
  await page.keyboard.press("Space");
  await step.getByTestId("tool-view-terminal").waitFor({ state: "detached" });
});
