/// <reference types="vite/client" />
import {type Comparison, compare, formatTable} from './harness';

const files = import.meta.glob<Comparison[]>('./*.bench.ts', {eager: true, import: 'default'});
const head = ['what', 'time', 'against', 'time', 'ratio', 'target'];
console.log(formatTable([head, ...Object.values(files).flat().map(compare)]));
