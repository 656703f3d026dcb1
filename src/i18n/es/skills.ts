import type { MessageTable } from "../en";

export const skills = {
  "skills.learned.hintOn":
    "Guarda como habilidad una ejecución de verificación de un bot desde la tarjeta Verificar, o importa una abajo.",
  "skills.learned.hintOff":
    "La creación de habilidades está desactivada, pero aquí sigues controlando las habilidades que ya activaste.",
} satisfies MessageTable;
