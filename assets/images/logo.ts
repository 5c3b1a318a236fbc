// Made by tools/makeImages.mjs.
export const logo =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 120 120"><path d="M60 6 106.800 33V87L60 114 13.200 87V33Z" fill="#0F1116" stroke="#0F1116" stroke-width="8" stroke-linejoin="round"/><path d="M40 31V89" stroke="#F9F9F9" stroke-width="13"/><path d="M84 31 56 60 84 89" fill="none" stroke="#FED014" stroke-width="13"/></svg>'
