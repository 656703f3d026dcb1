import { PNG } from "pngjs";
import { expect, test } from "vitest";
import { openInspiration } from "./service";

const { api, pages } = openInspiration() as Required<ReturnType<typeof openInspiration>>;
const limits = { screens: 24, sections: 24, flows: 6 };

async function search(kind: keyof typeof limits, query: string, more: object = {}) {
  const response = await api.request("/design/inspiration/search", {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ kind, body: { query, limit: limits[kind], ...more } }),
  });
  const answer = await response.json();
  return { items: answer[kind] as { id: string; image_url: string }[], hasNextPage: answer.has_next_page as boolean };
}

test.each(["ios", "web"])(
  "finds more sign-in screens on %s than fit on a page, none of them twice",
  async (platform) => {
    const first = await search("screens", "Sign in", { platform });
    expect([first.items.length, first.hasNextPage]).toEqual([24, true]);
    const shown = first.items.map(({ id }) => id);
    const more = await search("screens", "Sign in", { platform, exclude_screen_ids: shown });
    expect(more.items.length).toBeGreaterThan(0);
    expect(more.items.filter(({ id }) => shown.includes(id))).toEqual([]);
  },
);

test("finds flows page by page, sections, and nothing for strange words", async () => {
  const [one, two] = await Promise.all([1, 2].map((page) => search("flows", "checkout", { platform: "ios", page })));
  expect([one?.items.length, two?.items.length, two?.hasNextPage]).toEqual([6, 2, false]);
  expect(one?.items[0]).toMatchObject({ name: "Checkout", app_name: "Sample · Bakery" });
  expect((await search("sections", "a pricing table")).items[0]?.id).toContain("pricing");
  expect((await search("screens", "xyzzy")).items).toEqual([]);
});

test("draws its pictures in flat colours", async () => {
  const [screen] = (await search("screens", "sign in", { platform: "ios" })).items;
  const response = await pages.request(`/pictures${new URL(screen?.image_url ?? "").pathname}`);
  const { width, height, data } = PNG.sync.read(Buffer.from(await response.arrayBuffer()));
  expect([response.headers.get("content-type"), width, height]).toEqual(["image/png", 390, 844]);
  expect([...data.subarray(0, 4)]).toEqual([0xfa, 0xfa, 0xf8, 255]);
  expect((await pages.request("/pictures/samples/nothing.png")).status).toBe(404);
});
