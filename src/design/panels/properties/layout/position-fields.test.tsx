// @vitest-environment happy-dom
import type { DesignNode } from "@shared/design/types";
import { expect, test } from "vitest";
import { renderPage } from "@/ui/test-page";
import { PositionFields } from "./position-fields";

test("a layer that is centred along one axis shows its position there, and its own offset along the other", async () => {
  const style = { position: "absolute", left: "240px", top: "2rem", translate: "-50%" };
  const node: DesignNode = { id: "badge", type: "frame", name: "Badge", style };
  const measured = { x: 220, y: 32, width: 40, height: 60 };
  const parent = { parentWidth: 400, parentHeight: 300, parentOuterWidth: 400, parentOuterHeight: 300 };
  await renderPage(<PositionFields node={node} measured={{ ...measured, ...parent }} onStyle={() => {}} />);
  expect(Array.from(document.querySelectorAll("input"), ({ value }) => value)).toEqual(["220", "2rem"]);
});
