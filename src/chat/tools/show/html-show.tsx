import { lazy, Suspense } from "react";
import type { HtmlShowFrameProps } from "./html-show-frame";

const HtmlShowFrame = lazy(async () => ({ default: (await import("./html-show-frame")).HtmlShowFrame }));

/** Shows a bot's interactive HTML page. The code for that loads with the first such page. */
export function HtmlShow(props: HtmlShowFrameProps) {
  return (
    <Suspense fallback={<div style={{ height: props.page.height ?? 360 }} />}>
      <HtmlShowFrame {...props} />
    </Suspense>
  );
}
