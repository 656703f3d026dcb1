interface Mark {
  readonly x: number;
  readonly y: number;
  readonly label: string;
}

const MAX_MARKS = 12;

/** The simulated screen of a computer. It marks each click and shows typed text. */
export class DrawnScreen {
  readonly width: number;
  readonly height: number;
  title: string;
  text = "";
  #marks: Mark[] = [];
  #drawn = 0;
  readonly #canvas = document.createElement("canvas");

  constructor(title: string, width: number, height: number) {
    this.title = title;
    this.width = width;
    this.height = height;
    Object.assign(this.#canvas, { width, height });
  }

  addMark(x: number, y: number, label: string): void {
    this.#marks = [...this.#marks, { x, y, label }].slice(-MAX_MARKS);
  }

  appendText(text: string): void {
    this.text = (this.text + text).slice(-200);
  }

  dataUrl(type: "image/png" | "image/jpeg" = "image/jpeg"): string {
    const context = this.#canvas.getContext("2d");
    if (!context) return "";
    const { width, height } = this;
    const unit = Math.min(width, height) / 20;
    context.fillStyle = "#2f5f7a";
    context.fillRect(0, 0, width, height);
    context.fillStyle = "#f7f7f4";
    context.fillRect(unit, unit * 2, width - unit * 2, height - unit * 3);
    context.font = `${unit}px sans-serif`;
    context.fillText(`${this.title} · ${++this.#drawn}`, unit, unit * 1.4);
    context.fillStyle = "#1c2b33";
    context.fillText(this.text || "Click and type here", unit * 1.6, unit * 4, width - unit * 3);
    for (const { x, y, label } of this.#marks) {
      context.strokeStyle = "#d42a22";
      context.lineWidth = unit / 8;
      context.beginPath();
      context.arc(x, y, unit / 2, 0, Math.PI * 2);
      context.moveTo(x - unit, y);
      context.lineTo(x + unit, y);
      context.moveTo(x, y - unit);
      context.lineTo(x, y + unit);
      context.stroke();
      context.fillText(label, x + unit * 0.7, y - unit * 0.4);
    }
    return this.#canvas.toDataURL(type);
  }
}
