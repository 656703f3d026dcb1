/**
 * The properties of a saved text style. Each is stored as a token in `tokens.css`, named `--text-<style>-<property>`.
 */
export const TEXT_STYLE_PROPS = ["font-family", "font-size", "font-weight", "line-height", "letter-spacing"] as const;

/** Matches the name of a text style's token, and captures the style and the property. */
export const TEXT_STYLE_TOKEN = new RegExp(
  `^--text-([a-z0-9\u0080-\uffff][a-z0-9\u0080-\uffff-]*?)-(${TEXT_STYLE_PROPS.join("|")})$`,
);

/**
 * Returns the saved text styles by name, with their values in the default mode; other modes cannot define text styles.
 */
export function textStylesIn(tokensCss: string): Map<string, Record<string, string>> {
  const styles = new Map<string, Record<string, string>>();
  const rules = tokensCss.replace(/\/\*.*?(?:\*\/|$)/gs, "").split("}");
  const defaults = rules.filter((rule) => !/\[\s*data-mode/.test(rule));
  for (const declaration of defaults.flatMap((rule) => rule.split(/[;{]/))) {
    const [name = "", ...valueParts] = declaration.split(":");
    const [, style, property] = TEXT_STYLE_TOKEN.exec(name.trim()) ?? [];
    const value = valueParts.join(":").trim();
    if (style && property && value) styles.set(style, { ...styles.get(style), [property]: value });
  }
  return styles;
}
