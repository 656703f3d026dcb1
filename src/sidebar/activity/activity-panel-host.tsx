import { Suspense, useEffect, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { onShowActivity } from "./show-activity";

const ActivityPanel = lazy(async () => ({ default: (await import("./activity-panel")).ActivityPanel }));

/** Shows the activity panel for the bot last passed to `showActivityPanel`. Mount it once. */
export function ActivityPanelHost() {
  const [botId, setBotId] = useState<string>();
  useEffect(() => onShowActivity(setBotId), []);
  return <Suspense>{botId && <ActivityPanel botId={botId} onClose={() => setBotId(undefined)} />}</Suspense>;
}
