import "@shared/values/zod-without-eval"; // before any schema is created
import "./page.css";
import { createRoot } from "react-dom/client";
import { App } from "./screens/app";
import { connectDaemon } from "./state/connection";
import { followPhoneAccess } from "./state/phone-access";
import { followSkin, listenToShell } from "./state/shell-events";

const root = createRoot(document.getElementById("root") ?? document.body);
connectDaemon();
followPhoneAccess();
const [isPopOut] = await Promise.all([window.orvaneHost.invoke<boolean>("orvane:window:isPanePopOut"), followSkin()]);
root.render(<App isPopOut={isPopOut} />);
if (!isPopOut) await listenToShell();
