// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { BotConnections } from "./bot-connections";
import { ConnectorList } from "./connector-list";

afterEach(() => vi.unstubAllGlobals());

test.each([
  { search: "calendar", title: "No apps found" },
  { search: "", title: "No connected apps yet" },
])("the connected apps, none of which match “$search”", async ({ search, title }) => {
  vi.stubGlobal("fetch", async (path: string) =>
    Response.json(
      path.includes("catalog") ? { cards: [{ slug: "notion", label: "Notion", blurb: "" }] } : { services: {} },
    ),
  );
  const connections = new BotConnections(`bot ${search}`);
  const stop = connections.start();
  await vi.waitFor(() => expect(connections.state.get()).toMatchObject({ check: "ready", catalog: {} }));
  await renderPage(<ConnectorList connections={connections} view="connected" search={search} hasOtherMatch={false} />);
  expect(document.querySelector("h3")?.textContent).toBe(title);
  stop();
});
