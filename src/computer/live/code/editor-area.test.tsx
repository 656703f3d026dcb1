// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from "vitest";
import { createAppStore } from "@/store/app-store";
import { AppStoreContext } from "@/store/hooks";
import { renderPage } from "@/ui/test-page";
import { EditorArea } from "./editor-area";

vi.mock("@/ui/sandboxed-html", () => ({ SandboxedHtml: ({ html }: { readonly html: string }) => html }));

test("the preview of a web page has the styles of its style sheet", async () => {
  vi.stubGlobal("fetch", async () => Response.json({ type: "text", content: "h1 { color: teal }" }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const text = '<link rel="stylesheet" href="style.css"><h1>Shop</h1>';
  const file = { path: "/workspace/shop/index.html", verb: "Written", stepId: "s", writing: false } as const;
  await renderPage(
    <AppStoreContext value={createAppStore()}>
      <EditorArea
        owner={{ botId: "b", threadId: "t" }}
        {...{
          file,
          read: { text, unavailable: false },
          content: text,
          lines: [text],
          mode: "preview",
          isWriting: false,
        }}
      />
    </AppStoreContext>,
  );
  await vi.waitFor(() => expect(document.body.textContent).toContain("color: teal"));
});
