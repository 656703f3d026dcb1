import type { RenderedLayout } from "../measure/rendered-layers";

type DefinitionKind = "shadow" | "blur" | "clip" | "fill" | "mask";

/** Collects the definitions of one SVG document and the ids that it uses. */
export class SvgDefinitions {
  readonly layout: RenderedLayout;
  readonly markup: string[] = [];
  readonly #taken = new Set<string>();
  #count = 0;

  constructor(layout: RenderedLayout) {
    this.layout = layout;
  }

  /** Adds a definition and returns its id. */
  add(kind: DefinitionKind, write: (id: string) => string): string {
    let id = "";
    do id = `${kind}-${++this.#count}`;
    while (this.#taken.has(id));
    this.#taken.add(id);
    this.markup.push(write(id));
    return id;
  }

  /** Adds a definition and returns a `url()` reference to it. */
  reference(kind: DefinitionKind, write: (id: string) => string): string {
    return `url(#${this.add(kind, write)})`;
  }

  /** Returns an unused id that resembles the layer's name. */
  layerId(name: string): string {
    const cleaned = name.replace(/[^\w.-]+/g, "-").replace(/^-+|-+$/g, "") || "Layer";
    const wanted = /^[a-z_]/i.test(cleaned) ? cleaned : `Layer-${cleaned}`;
    let id = wanted;
    for (let number = 2; this.#taken.has(id); number++) id = `${wanted}-${number}`;
    this.#taken.add(id);
    return id;
  }
}
