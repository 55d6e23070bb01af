// What `react-native-svg` is in the browser: the page's own elements, which take the same attributes.
export const Svg = 'svg';
export const Path = 'path';
export const Rect = 'rect';
