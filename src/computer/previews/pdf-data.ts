/** The character maps, fonts and image decoders that pdf.js loads only for the documents that need them. */
const URLS = import.meta.glob<string>(
  [
    "/node_modules/pdfjs-dist/cmaps/*.bcmap",
    "/node_modules/pdfjs-dist/standard_fonts/Foxit{Dingbats,Symbol}.pfb",
    "/node_modules/pdfjs-dist/wasm/{jbig2,openjpeg}.wasm",
  ],
  { eager: true, import: "default", query: "?url&no-inline" },
);

/** The `BinaryDataFactory` of pdf.js. */
export class PdfDataFactory {
  async fetch({ filename }: { readonly filename: string }): Promise<Uint8Array> {
    const [, url] = Object.entries(URLS).find(([path]) => path.endsWith(`/${filename}`)) ?? [];
    const response = url ? await fetch(url) : undefined;
    if (!response?.ok) throw new Error(`${filename} could not be loaded`);
    return new Uint8Array(await response.arrayBuffer());
  }
}
