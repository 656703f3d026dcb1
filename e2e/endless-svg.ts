const groups = Array.from({ length: 9 }, (_, depth) => {
  return `<g id="g${depth + 1}">${`<use href="#g${depth}"/>`.repeat(10)}</g>`;
});

/** An SVG of a few hundred characters that names a billion shapes, so it takes forever to draw. */
export const ENDLESS_SVG = `<svg xmlns="http://www.w3.org/2000/svg"><rect id="g0" width="9" height="9"/>${groups.join("")}</svg>`;
