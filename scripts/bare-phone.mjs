import vm from 'node:vm';

/**
 * The least of a phone on which React Native starts. V8 stands for the phone's engine, less what that one lacks.
 * `nativeModules` are the app's own by name, null for one that this phone lacks.
 */
export function startPhone(bundle, nativeModules) {
  const screen = createScreen();
  const errors = [];
  /** The modules of JavaScript that the native side calls. */
  const callable = new Map();
  const tasks = new Set();
  let lastTask = 0;
  let isInFront = true;

  /** Behind other apps, timers run only during a headless task. */
  const whileAwake =
    start =>
    (run, ms, ...values) =>
      start(() => (isInFront || tasks.size > 0) && run(...values), ms);
  /** An operation in Kotlin takes exactly the values that it names. */
  const likeKotlin = (operation, name) =>
    new Proxy(operation, {
      apply(_, module, values) {
        if (values.length === operation.length) return operation.apply(module, values);
        return void errors.push(`${name} takes ${operation.length} values, and was given ${values.length}`);
      },
    });
  const modules = {
    ...REACT_NATIVE_MODULES,
    ExceptionsManager: {reportException: ({message}) => errors.push(message)},
    HeadlessJsTaskSupport: {notifyTaskFinished: id => tasks.delete(id)},
    ...mapValues(nativeModules, module => module && mapValues(module, likeKotlin)),
  };
  const engine = vm.createContext({
    setTimeout: whileAwake(setTimeout),
    setInterval: whileAwake(setInterval),
    clearTimeout,
    clearInterval,
    nativePerformanceNow: () => performance.now(),
    nativeLoggingHook: (text, level) => level > 1 && errors.push(text),
    nativeModuleProxy: new Proxy(modules, {get: (known, name) => (name in known ? known[name] : quietModule())}),
    nativeFabricUIManager: screen.manager,
    __nativeComponentRegistry__hasComponent: () => true,
    RN$Bridgeless: true,
    RN$registerCallableModule: (name, find) => callable.set(name, find),
  });
  function call(name, operation, ...values) {
    const module = callable.get(name)();
    module[operation](...values);
  }
  const tell = (event, payload) => call('RCTDeviceEventEmitter', 'emit', event, payload);

  vm.runInContext(LESS_THAN_V8, engine);
  vm.runInContext(bundle, engine);
  call('AppRegistry', 'runApplication', 'App', {rootTag: 1, initialProps: {}}, 1);

  return {
    /** An event of any module, as those in Kotlin send it. */
    tell,
    startTask(name) {
      tasks.add(++lastTask);
      call('AppRegistry', 'startHeadlessTask', lastTask, name, {});
    },
    openOtherApp() {
      isInFront = false;
      tell('appStateDidChange', {app_state: 'background'});
    },
    /** Waits until the app has done something. */
    async until(what, isDone) {
      const deadline = Date.now() + 20_000;
      while (errors.length === 0 && !isDone()) {
        if (Date.now() > deadline) throw new Error(`Not seen: ${what}. On the screen: ${screen.read()}`);
        await new Promise(resolve => setTimeout(resolve, 20));
      }
      if (errors.length > 0) throw new Error(errors[0]);
    },
    isShown: text => screen.read().includes(text),
  };
}

const LESS_THAN_V8 = `
  const TypedArray = Object.getPrototypeOf(Uint8Array);
  const lacking = [
    [globalThis, 'Iterator', 'SharedArrayBuffer', 'Atomics', 'FinalizationRegistry', 'WebAssembly'],
    [Intl, ...Object.getOwnPropertyNames(Intl).filter(name => !/^(Collator|NumberFormat|DateTimeFormat)$/.test(name))],
    [Array.prototype, 'toSorted'],
    [TypedArray.prototype, 'toSorted', 'toReversed', 'with'],
    [Object, 'groupBy'],
    [Map, 'groupBy'],
  ];
  for (const [owner, ...names] of lacking) for (const name of names) delete owner[name];

  const {matchAll} = String.prototype;
  String.prototype.matchAll = function* (pattern) {
    for (const match of matchAll.call(this, pattern)) {
      delete match.groups;
      yield match;
    }
  };
  globalThis.global = globalThis;
  globalThis.HermesInternal = {hasPromise: () => true};
`;

const size = {width: 1080, height: 2400, scale: 2.6, fontScale: 1, densityDpi: 420};

/** Those of React Native that have to answer. The others are there, and do nothing. */
const REACT_NATIVE_MODULES = mapValues(
  {
    PlatformConstants: {getConstants: () => ({reactNativeVersion: {major: 0, minor: 86, patch: 3}, Version: 35})},
    DeviceInfo: {getConstants: () => ({Dimensions: {windowPhysicalPixels: size, screenPhysicalPixels: size}})},
    AppState: {getConstants: () => ({initialAppState: 'active'})},
    NativeMicrotasksCxx: {queueMicrotask},
    NativePerformanceCxx: {now: () => performance.now(), getSupportedPerformanceEntryTypes: () => []},
    NativeDOMCxx: {linkRootNode: () => ({})},
    RNGetRandomValues: {getRandomBase64: count => Buffer.alloc(count, 7).toString('base64')},
  },
  quietModule,
);

/** Has every operation. Those that are not given do nothing. */
function quietModule(given = {}) {
  const operations = {getConstants: () => ({}), ...given};
  return new Proxy(operations, {get: (_, name) => operations[name] ?? (() => {})});
}

/** What React Native draws on: a tree of nodes that never change. */
function createScreen() {
  let drawn = [];
  const soon = run => setTimeout(run, 0);
  const clone = (node, props, children) => ({...node, props: {...node.props, ...props}, children: [...children]});
  /** Text outside of a text element is not drawn on a phone. */
  const read = ({name, props, children}, parent = '') =>
    name === 'RCTRawText' && parent.includes('Text') ? props.text : children.map(child => read(child, name)).join(' ');
  return {
    read: () => drawn.map(node => read(node)).join(' '),
    manager: {
      createNode: (tag, name, _, props, handle) => ({tag, name, props, handle, children: []}),
      cloneNode: node => clone(node, {}, node.children),
      cloneNodeWithNewChildren: (node, children = []) => clone(node, {}, children),
      cloneNodeWithNewProps: (node, props) => clone(node, props, node.children),
      cloneNodeWithNewChildrenAndProps: (node, ...rest) => clone(node, rest.at(-1), rest.length > 1 ? rest[0] : []),
      createChildSet: () => [],
      appendChild: (parent, child) => parent.children.push(child),
      appendChildToSet: (set, child) => set.push(child),
      completeRoot(_, set) {
        drawn = set;
      },
      registerEventHandler() {},
      unstable_getCurrentEventPriority: () => 32,
      unstable_DefaultEventPriority: 32,
      measure: (_, tell) => soon(() => tell(0, 0, 412, 60, 0, 0)),
      measureInWindow: (_, tell) => soon(() => tell(0, 0, 412, 60)),
    },
  };
}

function mapValues(values, change) {
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, change(value, name)]));
}
