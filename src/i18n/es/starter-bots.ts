import type { MessageTable } from "../en";

export const starterBots = {
  "starterBots.assistant.title": "Asistente general",
  "starterBots.assistant.description": "Responde preguntas, redacta textos y se ocupa de lo que le encargues.",
  "starterBots.inbox.title": "Clasificación del correo",
  "starterBots.inbox.description":
    "Lee tu bandeja de entrada, señala lo que te necesita y redacta respuestas para que las apruebes.",
  "starterBots.research.title": "Investigación",
  "starterBots.research.description": "Rebusca en la web y en tus archivos y vuelve con un informe con fuentes.",
  "starterBots.coder.title": "Compañero de programación",
  "starterBots.coder.description":
    "Trabaja dentro de una carpeta de proyecto: lee, edita, ejecuta pruebas y explica los cambios.",
  "starterBots.community.title": "Seguimiento de comunidades",
  "starterBots.community.description":
    "Vigila Discord, Slack o foros e informa de lo importante según una programación.",
  "starterBots.ops.title": "Operaciones",
  "starterBots.ops.description":
    "Mantiene al día calendarios, tareas y seguimientos; te avisa antes de que algo se retrase.",
} satisfies MessageTable;
