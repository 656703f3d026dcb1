// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { renderPage } from "@/ui/test-page";
import { CallTranscriptCard } from "./call-transcript-card";

test("the preview shows a picture once, though several tools returned it", async () => {
  const logged = vi.spyOn(console, "error");
  const line = { speaker: "Image", you: false, tool: true, text: "Result", images: ["http://pictures.example/1.png"] };
  await renderPage(<CallTranscriptCard call={{ agentName: "Juno", minutes: 1, lines: [line, line] }} text="" />);
  expect(document.querySelectorAll("img")).toHaveLength(1);
  expect(logged).not.toHaveBeenCalled();
});
