/** In one colour, as tall as phones take them. */
export const drawPhoto = (color: string, width = 900, height = 1200): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${color}"/></svg>`,
  )}`;
