import type { DesignBridge } from "@shared/bridge/design";
import type { InspirationResults, InspirationSearch as Request } from "@shared/design/inspiration";
import { beforeEach, expect, test } from "vitest";
import { createInspirationSearch, type InspirationSearch } from "./search";
import { INSPIRATION_SUGGESTIONS, pickSuggestions } from "./suggestions";

let asked: Request[];
let answers: ((ids: readonly string[] | Error, hasMore?: boolean) => Promise<void>)[];
let search: InspirationSearch;
beforeEach(() => {
  asked = [];
  answers = [];
  const inspirationSearch = (request: Request) =>
    new Promise<InspirationResults>((resolve, reject) => {
      asked.push(request);
      answers.push(async (ids, hasMore = true) => {
        if (ids instanceof Error) reject(ids);
        else {
          const items = ids.map(
            (id) => ({ id, kind: "screen", name: id, platform: null, url: null, image: null }) as const,
          );
          resolve({ kind: request.kind, hasMore, items });
        }
        await new Promise((settled) => setTimeout(settled));
      });
    });
  search = createInspirationSearch({ inspirationSearch } as Partial<DesignBridge> as DesignBridge);
});

const shownIds = () => search.get().items.map(({ id }) => id);

test("more screens exclude those shown, more flows are the next page, and nothing appears twice", async () => {
  void search.search("  ");
  expect(asked).toEqual([]);
  search.setDeep(true);
  void search.search("sign in");
  await answers[0]?.(["a", "b"]);
  void search.loadMore();
  expect(asked[1]).toMatchObject({ query: "sign in", mode: "deep", exclude: ["a", "b"] });
  await answers[1]?.(["b", "c"]);
  expect(shownIds()).toEqual(["a", "b", "c"]);
  void search.loadMore();
  await answers[2]?.([]);
  expect(search.get().hasMore).toBe(false);

  search.showKind("flows");
  void search.search("sign in");
  await answers[3]?.(["a"]);
  void search.loadMore();
  expect(asked[4]).toEqual({ kind: "flows", query: "sign in", platform: "ios", page: 2 });
});

test("the answer to a replaced search is dropped", async () => {
  void search.search("one");
  search.showPlatform("web"); // This repeats the search.
  expect(asked[1]).toMatchObject({ query: "one", platform: "web" });
  await answers[1]?.(["new"]);
  await answers[0]?.(["old"]);
  expect(shownIds()).toEqual(["new"]);

  void search.search("two");
  search.showKind("sections");
  await answers[2]?.(new Error("late"));
  expect(search.get()).toMatchObject({ kind: "sections", shownQuery: null, items: [], running: null, error: "" });
});

test("a failed search leaves nothing of the one before, so that trying again repeats the failed one", async () => {
  void search.search("one");
  await answers[0]?.(["a"]);
  void search.search("two");
  await answers[1]?.(new Error("Too many searches"));
  expect(search.get()).toMatchObject({ shownQuery: null, items: [], error: "Too many searches" });
});

test("suggestions are distinct phrases of the kind", () => {
  const picked = pickSuggestions("flows", 40);
  expect(picked.toSorted()).toEqual([...INSPIRATION_SUGGESTIONS.flows].sort());
  expect(pickSuggestions("screens")).toHaveLength(8);
});
