import type { ReactElement } from "react";
import { FaultControls } from "./fault-controls";
import { ScreenIndex } from "./screen-index";
import { SCREENS } from "./screen-list";
import { ScreenPage } from "./screen-page";
import { forwardApiRequests } from "./server/forward-requests";
import { startScriptedServer } from "./server/scripted-server";
import { createScriptedState } from "./server/scripted-state";

/**
 * Returns the gallery page for a query string, and installs its simulated server. Call it once per page load, and do
 * not start the in-page backend: both handle the page's `/api/` requests.
 */
export async function loadGallery(query: URLSearchParams): Promise<ReactElement> {
  const name = query.get("screen");
  if (name === null) {
    startScriptedServer();
    const { OverviewPage } = await import("./overview-page");
    return <OverviewPage />;
  }

  const entry = SCREENS.find((screen) => screen.name === name);
  if (!entry) return <UnknownScreen name={name} />;
  const { Screen, setUpServer, ServerControls } = await entry.load();

  const apiPrefix = query.get("api")?.replace(/\/+$/, "");
  if (apiPrefix !== undefined) {
    // Call this even if requests go to another server: its routes remain unused, but the screen may need other parts,
    // such as a fake desktop bridge.
    setUpServer?.(createScriptedState());
    forwardApiRequests(apiPrefix);
    return <ScreenPage title={entry.title} serverNote={`Requests go to ${apiPrefix}/api/`} Screen={Screen} />;
  }

  const server = startScriptedServer(setUpServer);
  return (
    <ScreenPage title={entry.title} serverNote="Requests go to a scripted server in this page" Screen={Screen}>
      {ServerControls && <ServerControls state={server.state} />}
      <FaultControls server={server} />
    </ScreenPage>
  );
}

function UnknownScreen({ name }: { readonly name: string }) {
  return (
    <main className="mx-auto max-w-275 p-4 md:p-6">
      <h1 className="mb-8 font-semibold text-xl">The gallery has no screen named “{name}”</h1>
      <ScreenIndex />
    </main>
  );
}
