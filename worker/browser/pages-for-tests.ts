import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as wait } from "node:timers/promises";

const page = (title: string, body: string) => `<!doctype html><meta charset=utf-8><title>${title}</title>${body}`;

/**
 * A list of 500 entries that renders those in view. `content` contains the element for them, and reserves the space.
 */
const virtualList = (content: string) =>
  page(
    "Orders",
    `<style>body { overflow: hidden; }</style><h1>Orders</h1><div id="list" style="height:400px;overflow:auto;position:relative;border:4px solid">${content}</div><script>
      function render() {
        const first = Math.max(0, Math.floor(list.scrollTop / 40) - 2);
        rows.innerHTML = "";
        for (let row = first; row < Math.min(500, first + 14); row++)
          rows.insertAdjacentHTML("beforeend", "<p style='position:absolute;margin:0;white-space:nowrap;top:" + row * 40 + "px'>Order " + row + "</p>");
      }
      list.onscroll = render;
      render();
    </script>`,
  );

const CITIES = ["Lisbon, Portugal", "Lisburn, United Kingdom", "Listowel, Ireland", "London, United Kingdom"];

const FORM = page(
  "Trip",
  `<form action="/booked">
    <label>Full name <input name="name" required></label>
    <label>Phone <input name="phone" oninput="this.value = this.value.replace(/\\D/g, '').replace(/(...)(?=.)/g, '$1 ')"></label>
    <label>City <input name="city" id="city" autocomplete="off" oninput="suggest(this.value)"></label>
    <ul id="list"></ul>
    <label>Class <select name="class"><option value="e">Economy</option><option value="b">Business</option></select></label>
    <label>Extras <select name="extras" multiple><option>Meal</option><option>Bag</option><option>Seat</option></select></label>
    <input type="checkbox" id="terms" name="terms" style="display:none"><label for="terms">I agree</label>
    <label><input type="checkbox" name="news" style="position:absolute;opacity:0;z-index:-1"> <a href="/list">Newsletter</a></label>
    <label>Password <input type="password" name="password" value="hunter2"></label>
    <button>Continue</button>
  </form>
  <script>
    let last = 0;
    async function suggest(text) {
      const mine = ++last;
      const found = await (await fetch("/cities?q=" + encodeURIComponent(text))).json();
      if (mine !== last) return;
      list.replaceChildren(...found.map((name) => {
        const item = document.createElement("li");
        item.textContent = name;
        item.style.cursor = "pointer";
        item.onclick = () => { city.value = name; list.replaceChildren(); };
        return item;
      }));
    }
  </script>`,
);

/** A page that renders its whole list again after each click, as some frameworks do. */
const LIST = page(
  "Tasks",
  `<div id="root"></div><script>
    let tasks = ["Milk", "Bread", "Salt"], text = "";
    function render() {
      root.innerHTML = "<input id=search aria-label=Search value='" + text + "'>" +
        tasks.map((task, n) => "<p>" + task + " <button onclick='remove(" + n + ")'>Delete</button></p>").join("");
      search.oninput = () => { text = search.value; render(); };
    }
    function remove(n) { tasks.splice(n, 1); render(); }
    render();
  </script>`,
);

/** A page that reuses the elements of a deleted list entry for the next one, as some frameworks do. */
const REUSED_LIST = page(
  "Reused",
  `<div id="root"></div><script>
    const tasks = ["Invoice 1", "Invoice 2", "Invoice 3"];
    function render() {
      while (root.children.length > tasks.length) root.lastChild.remove();
      tasks.forEach((task, n) => {
        const row = root.children[n] ?? root.appendChild(document.createElement("p"));
        if (!row.firstChild) row.innerHTML = "<span></span> <button onclick='remove(" + n + ")'>Delete</button>";
        row.firstChild.textContent = task;
      });
    }
    function remove(n) { tasks.splice(n, 1); render(); }
    render();
  </script>`,
);

/** Like `REUSED_LIST`, but with the buttons of a web component. */
const REUSED_COMPONENTS = `<script>
  customElements.define("text-button", class extends HTMLElement {
    connectedCallback() { this.attachShadow({ mode: "open" }).innerHTML = "<button><slot></slot></button>"; }
  });
</script>${REUSED_LIST.replaceAll("button", "text-button")}`;

/**
 * Like `REUSED_LIST`, but its entries differ only in their fields. Each shows a total, which changes with the field.
 */
const REUSED_FIELDS = page(
  "Prices",
  `<div id="root"></div><script>
    const prices = ["80", "20", "9"];
    function render() {
      while (root.children.length > prices.length) root.lastChild.remove();
      prices.forEach((price, n) => {
        const row = root.children[n] ?? root.appendChild(document.createElement("p"));
        if (!row.firstChild) row.innerHTML = "<input aria-label=Price oninput='prices[" + n + "] = this.value; render()'> <b></b> <button onclick='remove(" + n + ")'>Delete</button>";
        row.firstChild.value = price;
        row.querySelector("b").textContent = price * 2;
      });
    }
    function remove(n) { prices.splice(n, 1); render(); }
    render();
  </script>`,
);

/** A page whose sections have a counter, and show a hint while the user types. */
const SETTINGS = page(
  "Settings",
  ["Profile", "Shop"]
    .map(
      (name) =>
        `<section><h2>${name}</h2><input aria-label="${name} name" oninput="this.nextSibling.textContent = 'Available'"><i>Required</i>
        <button>−</button><b>1</b><button onclick="this.previousSibling.textContent++">+</button>
        <button onclick="document.title = 'Saved ${name}'">Save</button></section>`,
    )
    .join(""),
);

const SHOP = page(
  "Shop",
  `<h1>Shop</h1>
  <article><h2>Blue mug</h2><button onclick="add('Blue mug')">Add to cart</button></article>
  <article><h2>Red plate</h2><button onclick="add('Red plate')">Add to cart</button></article>
  <p id="cart">Your cart is empty.</p><a href="/checkout">Checkout</a>
  <script>function add(name) { cart.textContent = "In your cart: " + name; sessionStorage.cart = name; }</script>`,
);

const CHECKOUT = page(
  "Checkout",
  `<h1>Checkout</h1><p id="cart"></p>
  <form action="/ordered">
    <label>Name <input name="name" required></label><label>Street <input name="street" required></label>
    <button>Place order</button>
  </form><script>cart.textContent = "Your cart: " + (sessionStorage.cart ?? "nothing");</script>`,
);

const PAGES: Readonly<Record<string, string>> = {
  "/form": FORM,
  "/list": LIST,
  "/reused-list": REUSED_LIST,
  "/reused-components": REUSED_COMPONENTS,
  "/reused-fields": REUSED_FIELDS,
  "/settings": SETTINGS,
  "/shop": SHOP,
  "/checkout": CHECKOUT,
  "/links": page(
    "Links",
    `<a href="/shop" target="_blank">Open the shop</a> <a href="/list">Tasks</a> <a href="/report.csv">Report</a>`,
  ),
  "/popups": page(
    "Popups",
    `<p>News</p><script>for (let number = 0; number < 20; number++) window.open("/popup-" + number);</script>`,
  ),
  "/busy": page("Busy", `<a href="/list">Tasks</a><script>for (;;);</script>`),
  "/alerts": page("Alerts", `<script>for (let n = 0; n < 30; n++) alert("Call us!".repeat(500));</script>`),
  "/questions": page(
    "Questions",
    `<button onclick="answer.textContent = confirm('Really delete it?') ? 'Deleted' : 'Kept'">Delete</button>
    <button onclick="answer.textContent = 'Hello ' + prompt('Your name?', 'you')">Greet</button><p id="answer">Nothing yet</p>`,
  ),
  "/bills": page(
    "Bills",
    `<a href="/bill.pdf" target="_blank">May</a> <a href="/slow-bill.pdf" download>June</a> <a href="/bill.pdf" download onclick="return false">July</a>
    <button onclick="print()">Print</button>`,
  ),
  "/embedded": page(
    "Contact",
    `<h1>Contact us</h1>${'<iframe src="/shop" style="display:none"></iframe>'.repeat(12)}<iframe src="/embedded-form"></iframe>`,
  ),
  "/month": page(
    "Month",
    `${Array.from({ length: 200 }, (_, day) => `<button onclick="menu.hidden = false">${day}</button>`).join("")}
    <div id="menu" hidden><button>Delete event</button></div>`,
  ),
  "/news": page(
    "News",
    `<p>Breaking</p><header style="position:sticky;top:0"><button onclick="dialog.hidden = false">Sign up</button></header>
    <ul style="position:absolute;visibility:hidden">${"<li>Topic</li>".repeat(300)}</ul>
    <news-app>
      ${Array.from({ length: 300 }, (_, number) => `<article><h2>Story ${number}.</h2><button>Read more</button></article>${number === 50 ? "<textarea aria-label='Comment' style='width:100%;height:400px'></textarea>" : ""}`).join("")}
    </news-app>
    <div role="dialog" style="position:fixed;top:0;right:0;transform:translate(100%)">A closed menu</div>
    <div id="dialog" role="dialog" style="position:fixed;top:0" hidden>It costs €5 a month.</div>`,
  ),
  "/sale": page(
    "Sale",
    `<style>html, body { height: 100%; } body { overflow-x: hidden; } main { display: flex; }</style>
    <main><aside>${"<p>Size</p>".repeat(200)}</aside><div>${Array.from({ length: 900 }, (_, number) => `<p>Shoe ${number}</p>`).join("")}</div></main>
    <a href="/list">Imprint</a>`,
  ),
  "/chat": page(
    "Chat",
    `<main id="log" style="position:fixed;inset:0;overflow:auto">${Array.from({ length: 500 }, (_, number) => `<p>Message ${number}</p>`).join("")}</main>
    <p style="position:fixed;bottom:0;right:0">Ada is typing</p><script>log.scrollTop = log.scrollHeight;</script>`,
  ),
  "/reversed-chat": page(
    "Chat",
    `<main style="position:fixed;inset:0;overflow:auto;display:flex;flex-direction:column-reverse"><div>${Array.from({ length: 500 }, (_, number) => `<p>Message ${number}</p>`).join("")}</div></main>
    <p style="position:fixed;bottom:0;right:0">Ada is typing</p>`,
  ),
  "/newest-first-chat": page(
    "Chat",
    `<main style="position:fixed;inset:0;overflow:auto;display:flex;flex-direction:column-reverse">${Array.from({ length: 500 }, (_, number) => `<p>Message ${499 - number}</p>`).join("")}</main>
    <p style="position:fixed;bottom:0;right:0">Ada is typing</p>`,
  ),
  "/log": page(
    "Log",
    `<pre><span style="display:contents">${Array.from({ length: 900 }, (_, number) => `Request ${number}\n`).join("")}</span></pre>`,
  ),
  "/embedded-log": page("Build", `<iframe src="/log" style="position:fixed;inset:0;width:100%;height:100%"></iframe>`),
  "/email": page("Mail", `<iframe src="/log" style="width:100%;height:15000px"></iframe>`),
  // As on many mail sites, the frame is a few pixels too short for the email, so it scrolls too.
  "/short-email": page(
    "Mail",
    `<iframe src="/log" style="width:100%" onload="const { documentElement } = contentDocument;
      style.height = documentElement.scrollHeight - 20 + 'px'; documentElement.scrollTop = 20"></iframe>`,
  ),
  "/component-log": page(
    "Build",
    `<scroll-area><pre>${Array.from({ length: 900 }, (_, number) => `Request ${number}\n`).join("")}</pre></scroll-area><script>
      document.querySelector("scroll-area").attachShadow({ mode: "open" }).innerHTML =
        "<div style='position:fixed;inset:0;overflow:auto'><slot></slot></div>";
    </script>`,
  ),
  "/terms": page(
    "Terms",
    `<main style="height:3000px">Shop</main><div role="dialog" style="position:fixed;inset:0"><h2>Terms</h2>
      <div style="height:200px;overflow:auto" onscroll="accept.disabled = this.scrollTop + this.clientHeight < this.scrollHeight - 5">
        ${"<p>You agree.</p>".repeat(50)}
      </div><button id="accept" disabled>Accept</button></div>`,
  ),
  "/virtual-list": virtualList(`<div id="rows" style="height:20000px;position:relative"></div>`),
  "/virtual-list-with-spacer": virtualList(
    `<div style="height:20000px"></div><div id="rows" style="position:absolute;top:0"></div>`,
  ),
  "/short-virtual-list": page(
    "Orders",
    `<div style="height:400px;overflow:auto"><div style="padding-bottom:300px">${"<p>Order</p>".repeat(14)}</div></div>`,
  ),
  "/virtual-grid": page(
    "Orders",
    `<div style="height:400px;overflow:auto;display:flex;flex-direction:column"><div style="flex:none;flex-basis:5200px">${"<p>Order</p>".repeat(14)}</div></div>`,
  ),
  "/landing": page(
    "Tea",
    `<section style="padding:200px 0"><h1>Tea</h1></section>${"<p>It tastes good.</p>".repeat(40)}<section style="padding:200px 0">Call us</section>`,
  ),
  "/booking": page(
    "Booking",
    `<form action="/booked"><label>From <input type="date"></label><label>Name <input placeholder="Name"></label>
    <label>Born <input placeholder="MM/DD/YYYY"></label><label>Postcode <input pattern="[0-9]{5}" title="Five digits"></label><label>Children <select name="children"><option>1</option><option disabled>2</option></select></label><button>Book</button></form><script>document.forms[0].lastElementChild.placeholder = document.body</script>`,
  ),
  "/description": page(
    "Kettle",
    `<label>Description <textarea>${"It whistles.\n".repeat(400)}</textarea></label><div contenteditable aria-label="Email"><p>Dear <b>Ada</b>,</p> <p>&nbsp;</p><ul><li><span>it<br></span>whistles.</li></ul></div><div contenteditable aria-label="Long email">${"<p>It whistles.</p>".repeat(200)}</div>`,
  ),
  "/checkout-abroad": page(
    "Checkout",
    `<h1>Checkout</h1>${`<label>Country <select>${Array.from({ length: 250 }, (_, number) => `<option>Country ${number}</option>`).join("")}</select></label>`.repeat(3)}
    <p>The card was declined</p><a href="/list"><img alt="Blue mug"></a>`,
  ),
  "/prices": page(
    "Kettles",
    `<p style="width:9em">A kettle that whistles for €17<sup>99</sup> in 51 shops</p><p>€1<sup>79</sup> €179<sup>00</sup></p><p>5<sup>1</sup> stars</p><p>4.5<small style="margin-left:4px">1,203</small></p><p>Since 1999 <sup>$</sup>19<sup>99</sup></p><p><style>i { margin-left: 1em }</style><span>2</span><i>15.00</i><i>30.00</i></p><p>Row <span>1</span><i>2</i></p><p><button>11</button><button>12</button></p><button>€8<i hidden>.</i><small>49</small></button><script>"€1799"</script>`,
  ),
  "/statement": page(
    "Account",
    `<table><tr><td></td><th>Paid out</th><th>Paid in</th><th>Checked</th></tr><tr hidden><td>Fee</td><td>9</td><td></td><td></td></tr>
    <tr><td rowspan="2">Monday</td><td>80</td><td></td><td><img alt="Yes"></td></tr><tr><td></td><td>20</td><td></td></tr><tr><td colspan="2">Balance</td><td>500</td></tr></table>`,
  ),
  "/ledger": page(
    "Ledger",
    `<div role="grid"><div role="row" aria-rowindex="3" style="display:contents"><p role="gridcell" aria-colindex="3">80</p><p role="gridcell" aria-colindex="2"></p></div>
    <div role="row" aria-rowindex="2"><p role="gridcell" aria-colindex="2">950</p></div>
    <div role="row" aria-rowindex="2"><p role="gridcell" aria-colindex="1">Rent</p></div></div>
    <table><tr style="display:contents"><td><select><option>Open</option><option selected>Paid</option></select></td><td><input value="12"></td><td><input type="checkbox" checked></td></tr></table>`,
  ),
  "/transparent-dialog": page(
    "Customers",
    `<button onclick="ask.style = ''">Archive</button><p style="opacity:0;pointer-events:none"><a href="/list">Edit</a></p>
      <div role="menu" style="position:absolute;opacity:0;pointer-events:none"><button aria-label="Delete"></button></div><div role="dialog" id="ask" style="opacity:0;pointer-events:none">
      <p>Archive Ada?</p><button onclick="ask.style = 'opacity:0;pointer-events:none'">Yes</button></div>`,
  ),
  "/list-above-footer": page(
    "Products",
    `<div style="padding-bottom:20000px">${"<p>Teapot</p>".repeat(40)}</div><footer>Contact</footer>`,
  ),
  "/calendar": page(
    "Calendar",
    `<style>body { overflow: hidden; }</style><div style="position:fixed;inset:0;overflow:auto;display:flex">
      <div>${Array.from({ length: 24 }, (_, hour) => `<div style="height:60px">${hour}:00</div>`).join("")}</div>
      <div style="height:1440px;padding-top:540px;box-sizing:border-box">Meeting</div></div>`,
  ),
  "/notes": page("Notes", `<div style="line-height:1.5;padding-bottom:30vh">${"<p>Buy milk</p>".repeat(40)}</div>`),
  "/adverts": page(
    "News",
    `<style>h1 { padding-top: 200px; } footer { padding-bottom: 200px; } article { margin-bottom: 60px; }</style><h1>News</h1>
    <div style="height:3600px">${'<article style="height:300px">Story <iframe scrolling="no" src="/advert" style="width:100%;height:280px"></iframe></article>'.repeat(10)}</div>
    <pre style="height:40px;overflow:hidden"><code style="display:block;height:1000000px">Code editor</code></pre>
    <footer>Imprint</footer><script>onscroll = () => { document.title = Math.round(scrollY); };</script>`,
  ),
  "/advert": page("Advert", `<div style="height:900px">Buy now</div>`),
  "/columns": page(
    "Board",
    `<style>body { overflow-y: hidden; }</style><div style="width:9000px">To do</div><script>onscroll = () => { document.title = "Scrolled"; };</script>`,
  ),
  "/map": page(
    "Hotels",
    `<style>body { overflow: hidden; }</style><div style="position:absolute;top:100%">Loading</div>
    <div style="position:fixed;inset:0 80% 0 0;overflow:auto" onscroll="document.title = 'Scrolled'">${"<p>Hotel</p>".repeat(90)}</div>`,
  ),
  "/feed": page(
    "Feed",
    `<main id="feed"></main><script>
      function load() {
        for (let count = 0; count < 40; count++) feed.append(Object.assign(document.createElement("p"), { textContent: "Post " + feed.children.length + " about the weather" }));
      }
      for (let part = 0; part < 5; part++) load();
      onscroll = () => { if (scrollY + innerHeight > document.documentElement.scrollHeight - 100) setTimeout(load, 50); };
    </script>`,
  ),
  "/search": page(
    "Search",
    `<input aria-label="Find" oninput="clearTimeout(window.timer); timer = setTimeout(load, 500)">
    <button onclick="setTimeout(load, 45)">Refresh</button><p id="found">All cities</p>
    <button onclick="found.animate({ opacity: 0 }, 300).onfinish = () => { found.textContent = 'Lisbon'; }">Next</button>
    <script>
      async function load() {
        const [first] = await (await fetch("/cities?q=lis")).json();
        setTimeout(() => { found.textContent = first; }, 50);
      }
    </script>`,
  ),
  "/embedded-search": page("Map", `<iframe src="/search"></iframe>`),
  "/fading": page(
    "Results",
    `<p id="found">Loading</p>
    <script>found.animate({ opacity: 0 }, 300).onfinish = () => { found.textContent = "Lisbon"; };</script>`,
  ),
  "/web-component": page(
    "Home",
    `<h1>Home</h1><my-room>Lock</my-room><script>
      document.querySelector("my-room").attachShadow({ mode: "open" }).innerHTML =
        "<style>p { color: red }</style><p>Kitchen: 21 °C</p><p hidden>Error</p><button><slot name='label'>Light</slot></button><button><slot></slot></button>";
    </script>`,
  ),
  "/video-below": page(
    "Recipe",
    `<h1 style="height:9000px">Recipe</h1><iframe loading="lazy" src="/embedded-form"></iframe>`,
  ),
  "/filter": page(
    "Filter",
    `<form action="/slow"><label><input type="checkbox" onchange="form.submit()"> In stock</label></form>
    <form action="/sorted"><select aria-label="Sort" onchange="form.submit()"><option>Name</option><option>Price</option></select></form>
    <a href="/unanswered">Archive</a>`,
  ),
  "/unanswered-frame": page("News", `<h1>News</h1><iframe src="/unanswered"></iframe>`),
  "/embedded-form": page(
    "Form",
    `<label>Email <input></label><button onclick="answer.innerHTML = '<p>This email address is not valid</p>'">Send</button><form-error></form-error>
    <script>const answer = document.querySelector("form-error").attachShadow({ mode: "open" });</script>`,
  ),
  "/upload": page(
    "Upload",
    `<label>Photo <input type="file" onchange="said.textContent = this.files[0].name; this.value = ''"></label><p id="said"></p>
    <button onclick="this.nextSibling.click()">Add your CV</button><input type="file" name="cv" hidden
      onchange="said.textContent = 'CV: ' + this.files[0].name" oncancel="said.textContent = 'Dialog closed'">
    <button onclick="attach()">Attach</button><script>
      function attach() {
        const field = Object.assign(document.createElement("input"), { type: "file" });
        field.onchange = () => { said.textContent = "Attached: " + field.files[0].name; };
        field.click();
      }
    </script>`,
  ),
};

export interface TestSite {
  readonly address: string;
  /** The paths of all requests, with their queries. */
  readonly requests: readonly string[];
  stop(): void;
}

/** Serves small pages that reproduce difficult properties of real sites. */
export async function serveTestPages(): Promise<TestSite> {
  const requests: string[] = [];
  const server = createServer(async (request, response) => {
    const url = new URL(request.url ?? "/", "http://localhost");
    if (url.pathname !== "/favicon.ico") requests.push(decodeURIComponent(url.pathname + url.search));
    if (url.pathname === "/cities") {
      const text = (url.searchParams.get("q") ?? "").toLowerCase();
      const found = text.length < 3 ? [] : CITIES.filter((city) => city.toLowerCase().startsWith(text));
      setTimeout(() => response.end(JSON.stringify(found)), 60);
      return;
    }
    if (url.pathname === "/unanswered") return;
    response.setHeader("content-type", "text/html");
    if (url.pathname === "/slow-bill.pdf") await wait(1500);
    if (url.pathname.endsWith("bill.pdf")) {
      response.setHeader("content-type", "application/pdf");
      response.write("%PDF-1.4");
      setTimeout(() => response.end(), 1000);
      return;
    }
    if (url.pathname === "/report.csv") response.setHeader("content-disposition", "attachment");
    if (url.pathname === "/sign-in") response.setHeader("set-cookie", "user=Ada");
    if (url.pathname === "/account") {
      response.end(page("Account", request.headers.cookie?.includes("user=Ada") ? "Signed in" : "Signed out"));
      return;
    }
    // Longer than the browser tools wait for the document to stop changing.
    if (url.pathname === "/slow") await wait(4500);
    response.end(PAGES[url.pathname] ?? page("Done", `<h1>${url.pathname === "/ordered" ? "Thank you" : "Done"}</h1>`));
  });
  server.listen(0, "127.0.0.1");
  await once(server, "listening");
  const stop = () => {
    server.closeAllConnections();
    server.close();
  };
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, requests, stop };
}
