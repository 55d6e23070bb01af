import {Children} from 'react';
import type {TextProps} from 'react-native';
import {Text as WebText} from 'react-native-web';

/** A browser shortens a line at its end, Android also in its middle: here the first half gives way there, then the second. */
export function Text({ellipsizeMode, children, ...rest}: TextProps) {
  if (ellipsizeMode !== 'middle') return <WebText {...rest}>{children}</WebText>;
  const letters = Children.toArray(children).join('');
  const half = letters.length / 2;
  return (
    <WebText {...rest} style={[rest.style, LINE]}>
      <span style={{overflow: 'hidden', textOverflow: 'ellipsis'}}>{letters.slice(0, half)}</span>
      <span style={{display: 'flex', justifyContent: 'end', overflow: 'hidden'}}>{letters.slice(half)}</span>
    </WebText>
  );
}

const LINE = {display: 'flex', whiteSpace: 'pre'} as object;
