import "@shared/values/zod-without-eval"; // before any schema is created
import "./page.css";
import { applyCopySkin } from "@shared/input/copy-skin";
import { guardRepeatedInput } from "@shared/input/repeated-input";
import { createRoot } from "react-dom/client";
import { App } from "./screens/app";
import { connectDaemon } from "./state/connection";
import { loadSharedDrafts } from "./state/drafts";
import { followPhoneAccess } from "./state/phone-access";
import { followSkin, listenToShell } from "./state/shell-events";
import { updatePageState } from "./state/store";

guardRepeatedInput();
addEventListener("copy", applyCopySkin);
const root = createRoot(document.getElementById("root") ?? document.body);
connectDaemon();
followPhoneAccess();
const { invoke } = window.orvaneHost;
const [isPopOut, panes] = await Promise.all([
  invoke<boolean>("orvane:window:isPanePopOut"),
  invoke<{ agentId: string }[]>("orvane:window:openPanes"),
  followSkin(),
]);
updatePageState({ isPopOut, poppedOut: panes.map(({ agentId }) => agentId) });
await loadSharedDrafts();
root.render(<App />);
if (!isPopOut) await listenToShell();
