// What `react-native-svg` is in the browser: the page's own elements, which take the same attributes.
import {createElement, type SVGAttributes} from 'react';

/** As on the phone it keeps its size in a crowded row, and screen readers pass it by. */
export const Svg = (props: SVGAttributes<SVGSVGElement>) =>
  createElement('svg', {'aria-hidden': true, style: {flexShrink: 0}, ...props});
export const Path = 'path';
export const Rect = 'rect';
