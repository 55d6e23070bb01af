import {Children} from 'react';
import type {TextProps} from 'react-native';
import {Text as WebText} from 'react-native-web';

/** A browser shortens a line at its end, Android also in its middle: here each half gives way, the second at its beginning. */
export function Text({ellipsizeMode, children, ...rest}: TextProps) {
  if (ellipsizeMode !== 'middle') return <WebText {...rest}>{children}</WebText>;
  const letters = Children.toArray(children).join('');
  const half = Math.ceil(letters.length / 2);
  const {numberOfLines: _, style, ...others} = rest;
  return (
    <WebText {...others} style={[style, LINE]}>
      <WebText style={FIRST}>{letters.slice(0, half)}</WebText>
      <WebText style={SECOND}>
        <WebText style={WHOLE}>{letters.slice(half)}</WebText>
      </WebText>
    </WebText>
  );
}

const LINE = {display: 'flex', whiteSpace: 'pre'} as object;
const FIRST = {flexShrink: 1, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'pre'} as object;
const SECOND = {display: 'flex', justifyContent: 'flex-end', flexShrink: 1, overflow: 'hidden'} as object;
const WHOLE = {flexShrink: 0, whiteSpace: 'pre'} as object;
