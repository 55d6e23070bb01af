// Writes the app for the phone into build/: as JavaScript, and as the bytecode that the phone's engine runs.
import {execFileSync, execSync} from 'node:child_process';
import {mkdirSync} from 'node:fs';

const COMPILERS = {linux: 'linux64-bin/hermesc', darwin: 'osx-bin/hermesc', win32: 'win64-bin/hermesc.exe'};
const compiler = COMPILERS[process.platform];
if (!compiler) throw new Error(`There is no bytecode compiler for ${process.platform}`);

mkdirSync('build', {recursive: true});
const options = '--config metro.config.cjs --platform android --dev false --minify true';
execSync(`npx metro build index.js ${options} --out build/index.android`, {stdio: 'inherit'});
execFileSync(
  `node_modules/hermes-compiler/hermesc/${compiler}`,
  ['-w', '-O', '-emit-binary', '-out', 'build/index.android.hbc', 'build/index.android.js'],
  {stdio: 'inherit'},
);
