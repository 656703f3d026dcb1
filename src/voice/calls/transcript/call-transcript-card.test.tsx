// @vitest-environment happy-dom
import { expect, test, vi } from "vitest";
import { button, click, renderPage } from "@/ui/test-page";
import { allowCallImages } from "./call-images";
import { CallTranscriptCard } from "./call-transcript-card";

const cardWithImage = (url: string) => {
  const line = { speaker: "Image", you: false, tool: true, text: "Result", images: [url] };
  return <CallTranscriptCard call={{ agentName: "Juno", minutes: 1, lines: [line, line] }} text="" />;
};

test("the preview shows a picture once, though several tools returned it", async () => {
  const logged = vi.spyOn(console, "error");
  allowCallImages(["http://pictures.example/1.png"]);
  await renderPage(cardWithImage("http://pictures.example/1.png"));
  expect(document.querySelectorAll("img")).toHaveLength(1);
  expect(logged).not.toHaveBeenCalled();
});

test("a picture that was not in a call of this app is requested only on a click", async () => {
  await renderPage(cardWithImage("http://pictures.example/secret.png"));
  const [header] = document.querySelectorAll("button");
  if (header) await click(header);
  expect(document.querySelectorAll("img")).toHaveLength(0);
  await click(button("Load image"));
  expect(document.querySelectorAll("img")).toHaveLength(1);
});
