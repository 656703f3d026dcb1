import "./ui/page.css";
import { createRoot } from "react-dom/client";

const root = document.getElementById("root");
if (root) createRoot(root).render(<p className="p-6 text-2xl">Orvane</p>);
