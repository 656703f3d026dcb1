/** A script for a board's page. It evaluates to a textual report of the board's size, problems, layers and links. */
export const MEASURE_SCRIPT = `(${measureBoard})()`;

/** Serialised into the page, so it must not reference anything else in this module. */
function measureBoard(): string {
  const maxLayers = 400;
  const root = document.querySelector<HTMLElement>("body > [data-node]");
  if (!root) return "This board has no layers yet.";
  const all = [...document.body.querySelectorAll<HTMLElement>("[data-node]")];
  const layers = all.slice(0, maxLayers);
  const boardWidth = document.body.clientWidth;
  const minHeight = getComputedStyle(document.body).minHeight;
  const boardHeight = (minHeight.endsWith("px") && Number.parseFloat(minHeight)) || root.getBoundingClientRect().height;

  const problems: string[] = [];
  const lines: string[] = [];
  const links: string[] = [];
  for (const layer of layers) {
    const style = getComputedStyle(layer);
    const isShown = style.display !== "none" && style.visibility !== "hidden";
    lines.push(describeLayer(layer, style));
    if (isShown) problems.push(...problemsOf(layer, style).map((problem) => `${idOf(layer)}: ${problem}`));
    const target = layer.dataset.link;
    const place = target === "back" ? "back (the board before)" : `board ${target}`;
    if (target) links.push(`- ${idOf(layer)} → ${place}, ${layer.dataset.transition || "instant"}`);
  }

  const contentHeight = Math.max(root.scrollHeight, root.getBoundingClientRect().height);
  if (contentHeight > boardHeight + 2) {
    const tall = `${Math.round(contentHeight)}px tall, taller than the board (${boardHeight}px)`;
    problems.push(`The content is ${tall}: the rest is below the fold.`);
  }
  if (all.length > maxLayers) problems.push(`Only the first ${maxLayers} of ${all.length} layers are listed.`);
  return [
    `BOARD ${boardWidth}x${boardHeight}`,
    "",
    "PROBLEMS",
    ...(problems.length > 0 ? problems : ["none found"]).map((problem) => `- ${problem}`),
    "",
    "LAYERS (id tag x,y wxh ...)",
    ...lines,
    ...(links.length > 0 ? ["", "LINKS (prototype: clicking the layer in Present goes to)", ...links] : []),
  ].join("\n");

  function idOf(layer: HTMLElement): string {
    return layer.dataset.node ?? "";
  }

  function textOf(layer: HTMLElement): string {
    return layer.querySelector("[data-node]") ? "" : (layer.textContent ?? "").replace(/\s+/g, " ").trim();
  }

  function describeLayer(layer: HTMLElement, style: CSSStyleDeclaration): string {
    const { left, top, width, height } = layer.getBoundingClientRect();
    let depth = 0;
    for (let parent = layer.parentElement; parent; parent = parent.parentElement) {
      if (parent.dataset.node !== undefined) depth++;
    }
    const [x, y, w, h] = [left + scrollX, top + scrollY, width, height].map(Math.round);
    const background = style.backgroundColor === "rgba(0, 0, 0, 0)" ? "" : ` bg ${colorText(style.backgroundColor)}`;
    const radius = style.borderRadius === "0px" ? "" : ` radius ${style.borderRadius}`;
    return `${"  ".repeat(depth)}${idOf(layer)} ${layer.tagName.toLowerCase()} ${x},${y} ${w}x${h}${describeText(layer, style)}${describeImage(layer)}${background}${radius}`;
  }

  function describeText(layer: HTMLElement, style: CSSStyleDeclaration): string {
    const text = textOf(layer);
    if (!text) return "";
    const quoted = `"${text.slice(0, 60)}${text.length > 60 ? "…" : ""}"`;
    const family = (style.fontFamily.split(",")[0] ?? "").replace(/["']/g, "").trim();
    // Ignore line breaks and list items, which are not styled text runs.
    const runs = layer.querySelectorAll(":scope > :not(br, li), :scope > li > *").length;
    const mixed = runs > 0 ? ` mixed styles (${runs} styled runs)` : "";
    return ` ${quoted} ${style.fontSize} ${style.fontWeight} ${colorText(style.color)} ${family}${mixed}`;
  }

  function describeImage(layer: HTMLElement): string {
    if (!(layer instanceof HTMLImageElement)) return "";
    return ` image ${layer.naturalWidth ? `${layer.naturalWidth}x${layer.naturalHeight}` : "(did not load)"}`;
  }

  function colorText(color: string): string {
    const [, red, green, blue, alpha] = /^rgba?\((\d+), (\d+), (\d+)(?:, ([\d.]+))?\)$/.exec(color) ?? [];
    if (red === undefined) return color;
    const channels = [red, green, blue].map((channel) => Number(channel).toString(16).padStart(2, "0"));
    const opacity = alpha !== undefined && Number(alpha) < 1 ? ` @${Number(alpha).toFixed(2)}` : "";
    return `#${channels.join("")}${opacity}`;
  }

  function problemsOf(layer: HTMLElement, style: CSSStyleDeclaration): string[] {
    const found: string[] = [];
    const { left, right, width, height } = layer.getBoundingClientRect();
    const text = textOf(layer);
    const isImage = layer instanceof HTMLImageElement;
    if (layer !== root && (width < 1 || height < 1) && (text || isImage)) {
      found.push("has no size, so it does not show");
    }
    const isOverflowing = layer.scrollWidth > layer.clientWidth + 1 || layer.scrollHeight > layer.clientHeight + 1;
    if (text && isOverflowing && style.overflow !== "visible") found.push(`text "${text.slice(0, 30)}" is cut off`);
    if (layer !== root && (right > boardWidth + 1 || left < -1)) {
      const range = `${Math.round(left)} to ${Math.round(right)}, board is ${boardWidth} wide`;
      found.push(`sticks out of the board sideways (${range})`);
    }
    if (isImage && layer.complete && layer.naturalWidth === 0) {
      found.push(`image did not load (${(layer.getAttribute("src") ?? "").slice(0, 80)})`);
    }
    return found;
  }
}
