import { normalizeArtboard } from "@shared/design/artboard";
import { blankArtboard } from "@shared/design/starter";
import type { DesignNode, DesignNodeInput } from "@shared/design/types";

const MUTED = "#5d6470";

/** Returns the steps that turn an empty board into a page. Each step adds a section to the current tree. */
export function boardSteps(name: string): ((root: DesignNode) => DesignNode)[] {
  const base = blankArtboard(name).style;
  const look = { gap: "0", padding: "0", "background-color": "#fbfaf7", color: "#16181d" };
  return [
    (root) =>
      normalizeArtboard({ ...root, style: { ...base, ...root.style, ...look }, children: [headerSection(name)] }),
    (root) => normalizeArtboard({ ...root, children: [...(root.children ?? []), heroSection(name)] }),
    (root) => normalizeArtboard({ ...root, children: [...(root.children ?? []), cardsSection(name)] }),
  ];
}

function headerSection(name: string): DesignNodeInput {
  return {
    id: "header",
    name: "Header",
    tag: "header",
    style: {
      display: "flex",
      "align-items": "center",
      "justify-content": "space-between",
      padding: "24px 64px",
      "border-bottom": "1px solid #e7e4dc",
    },
    children: [
      textLayer("brand", "Brand", name, { "font-size": "18px", "font-weight": "700" }),
      textLayer("contact", "Contact", "Contact", { "font-size": "15px", color: MUTED }, "a"),
    ],
  };
}

function heroSection(name: string): DesignNodeInput {
  return {
    id: "hero",
    name: "Hero",
    tag: "section",
    style: {
      display: "flex",
      "flex-direction": "column",
      "align-items": "flex-start",
      gap: "24px",
      padding: "160px 64px 112px",
    },
    children: [
      textLayer(
        "headline",
        "Headline",
        name,
        {
          "font-size": "88px",
          "font-weight": "700",
          "letter-spacing": "-0.03em",
          "line-height": "1.05",
        },
        "h1",
      ),
      textLayer(
        "intro",
        "Intro",
        "Everything you came for, on one calm page.",
        {
          "font-size": "22px",
          "line-height": "1.5",
          color: MUTED,
        },
        "p",
      ),
      textLayer(
        "action",
        "Action",
        "Get started",
        {
          padding: "14px 24px",
          "border-radius": "999px",
          "background-color": "#16181d",
          color: "#ffffff",
          "font-size": "16px",
          "font-weight": "600",
        },
        "button",
      ),
    ],
  };
}

function cardsSection(name: string): DesignNodeInput {
  const texts = [
    ["Simple", `${name} does one thing and does it well.`],
    ["Fast", "It is ready before you have finished asking."],
    ["Yours", "Change every word, colour and size right here."],
  ];
  return {
    id: "cards",
    name: "Cards",
    tag: "section",
    style: {
      display: "grid",
      "grid-template-columns": "repeat(3, minmax(0, 1fr))",
      gap: "24px",
      padding: "0 64px 64px",
    },
    children: texts.map(([title = "", text = ""], index) => ({
      id: `card-${index + 1}`,
      name: `Card ${index + 1}`,
      style: {
        display: "flex",
        "flex-direction": "column",
        gap: "8px",
        padding: "28px",
        "border-radius": "16px",
        "background-color": "#ffffff",
        border: "1px solid #e7e4dc",
      },
      children: [
        textLayer(`card-${index + 1}-title`, "Title", title, { "font-size": "20px", "font-weight": "600" }, "h2"),
        textLayer(
          `card-${index + 1}-text`,
          "Text",
          text,
          { "font-size": "16px", "line-height": "1.5", color: MUTED },
          "p",
        ),
      ],
    })),
  };
}

function textLayer(
  id: string,
  name: string,
  text: string,
  style: Readonly<Record<string, string>>,
  tag?: string,
): DesignNodeInput {
  return { id, type: "text", name, text, tag, style: { margin: "0", ...style } };
}
