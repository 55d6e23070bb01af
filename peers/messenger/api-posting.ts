/*
 * Builds the routes by which messages are sent, forwarded, recalled, deleted, reacted to and given
 * photos or voice. The same list is made once for groups and once for people, with isGroup
 * choosing the field names and hosts. Handlers read the call's fields and change the shared chats:
 * new messages go through post, existing ones are looked up with find, and uploads pass keepFile.
 * A group's voice file is the one case that also needs the clock, because its link is told later.
 */
import {isRecord} from '../../src/base/guards';
import {asNumber, asString, parseRecord} from '../../src/zalo/wire/raw-values';
import {FIELD, OPERATION, PATH} from '../../src/zalo/wire/wire-names';
import type {Clock} from '../clock';
import {type Chats, type Draft, Refusal} from './chats';
import {photoContent, voiceContent} from './contents';
import {type Call, type Fields, type Route, sealed} from './route';

/**
 * Counted on the peers' clock, so at pace 10 it takes 30 ms of real time.
 */
const FILE_READY_MS = 300;

/** What is sent to groups and to people, alike but for the names of some fields. */
export const createPostingRoutes = (chats: Chats, clock: Clock): Route[] =>
  (['GROUP', 'USER'] as const).flatMap(thread => {
    const isGroup = thread === 'GROUP';
    const messageHost = isGroup ? 'group' : 'user';
    const threadIn = (fields: Fields) => asString(isGroup ? fields.grid : fields.toid);

    // The receiver is passed in by itself because its field differs between operations: grid,
    // toid, toId and others. from and to stand after the spread, so the message can replace the
    // client's id and ttl but never the sender.
    const post = ({session, fields}: Call, to: unknown, message: Omit<Draft, 'from' | 'to'>) => {
      const {id} = chats.post({
        clientId: asString(fields.clientId),
        ttl: asNumber(fields.ttl),
        ...message,
        from: session.uid,
        to: asString(to),
      });
      return {[FIELD.messageId]: id};
    };

    const sendText = (call: Call) => {
      const {fields} = call;
      const mentions = JSON.parse(asString(fields[FIELD.mentionList], '[]'));
      // The quoted id alone decides whether this is an answer, so one handler serves plain texts,
      // mentions and quotes.
      const quote = fields[FIELD.quotedMessageId] === undefined ? undefined : readQuote(fields, chats);
      const content = asString(fields.message);
      return post(call, fields[isGroup ? FIELD.groupId : FIELD.recipient], {content, mentions, quote});
    };
    const texts = isGroup ? [OPERATION.sendToGroup, OPERATION.sendMention] : [OPERATION.sendToUser];

    // Looks within the thread that the request names and passes on both ids, the messenger's and
    // the client's.
    const find = (id: unknown, clientId: unknown, {session, fields}: Call) =>
      chats.find(session.uid, threadIn(fields), asString(id), asString(clientId));

    const keepFile = ({query, fields, file}: Call) => {
      // Both checks come before anything is stored. The type has to be 11 for a group and 2 for a
      // person, and the size must be a number equal to the bytes received: 1000 announced and 900
      // received is refused.
      if (query.get('type') !== (isGroup ? '11' : '2')) throw new Refusal(114, 'The file is for another kind of chat');
      if (fields.totalSize !== file.bytes.length) throw new Refusal(114, 'The file is not whole');
      // The client's id goes in front, so two uploads of a.jpg with the ids 17 and 18 keep
      // different names.
      return chats.keepFile(`${asString(fields.clientId)}-${asString(fields.fileName)}`, file.type, file.bytes);
    };

    const routes = [
      ...[...texts, OPERATION.sendQuote].map(text =>
        sealed(text, messageHost, `${PATH.thread[thread]}/${text}`, sendText),
      ),

      sealed(OPERATION.forward, 'file', PATH.forward[thread], call => {
        const content = asString(parseRecord(call.fields.msgInfo)?.message);
        const successes: Fields[] = [];
        const failures: Fields[] = [];
        for (const fields of recordsIn(isGroup ? call.fields.grids : call.fields.toIds)) {
          const entry = {[FIELD.clientId]: fields.clientId};
          // One refused receiver does not stop the others: it goes on the list of failures, and
          // the loop continues. Any other error ends the whole call, though messages posted before
          // it stay.
          try {
            // The entry's fields take the place of the call's, so client id and ttl are those of
            // this receiver.
            successes.push({...entry, ...post({...call, fields}, isGroup ? fields.grid : fields.toId, {content})});
          } catch (error) {
            if (!(error instanceof Refusal)) throw error;
            failures.push({...entry, [FIELD.errorCode]: error.code, [FIELD.errorMessage]: error.message});
          }
        }
        return {[FIELD.successList]: successes, [FIELD.failList]: failures};
      }),

      sealed(OPERATION.recall, messageHost, PATH.recall[thread], call => {
        const {session, fields} = call;
        chats.recall(find(fields.msgId, fields.cliMsgIdUndo, call), session.uid);
        return {};
      }),

      sealed(OPERATION.delete, messageHost, PATH.delete[thread], call => {
        for (const {globalMsgId, cliMsgId} of recordsIn(call.fields.msgs)) {
          const message = find(globalMsgId, cliMsgId, call);
          // With onlyMe the message stays for the others and is hidden from the caller. Without
          // it, deleting is the same as recalling.
          if (call.fields.onlyMe) message.hiddenFrom.add(call.session.uid);
          else chats.recall(message, call.session.uid);
        }
        return {};
      }),

      sealed(OPERATION.reaction, 'reaction', PATH.reaction[thread], call => {
        for (const {message} of recordsIn(call.fields.react_list)) {
          // Each entry carries its reaction as packed text, with one icon for all the messages
          // listed in rMsg. If it cannot be read, the list is empty and the entry does nothing.
          const {rMsg, rIcon, rType} = parseRecord(message) ?? {};
          for (const {gMsgID, cMsgID} of recordsIn(rMsg)) {
            const reaction = {icon: asString(rIcon), type: asNumber(rType)};
            chats.react(find(gMsgID, cMsgID, call), call.session.uid, reaction);
          }
        }
        return {};
      }),

      sealed(OPERATION.photoUpload, 'file', PATH.photoUpload[thread], call => {
        const link = keepFile(call);
        const links = {[FIELD.normalSize]: link, [FIELD.highResolution]: link};
        // Under this fault the upload itself posts the photo and gives the message's id instead of
        // a photo id. Normally nothing is posted until the photo is sent by a call of its own.
        if (call.fault.posts) return {...links, ...post(call, threadIn(call.fields), photoContent({link}))};
        return {...links, [FIELD.photoId]: call.fields.clientId};
      }),

      sealed(OPERATION.photoSend, 'file', PATH.photoSend[thread], call => {
        const {hdUrl, width, height, desc} = call.fields;
        return post(call, threadIn(call.fields), photoContent({link: hdUrl, width, height, caption: desc}));
      }),

      // For a person the file is ready at once; for a group a notice tells its link a moment later.
      sealed(OPERATION.voiceUpload, 'file', PATH.voiceUpload[thread], call => {
        const link = keepFile(call);
        if (!isGroup) return {[FIELD.fourthAudio]: link};
        const fileId = asString(call.fields.clientId);
        // A fault may ask for 0 notices, so that the link is never told, or for 2, so that it
        // comes twice. The notices are scheduled before the reply but run after it has been made,
        // and carry the same file id.
        for (let notice = 0; notice < (call.fault.notices ?? 1); notice++) {
          clock.after(FILE_READY_MS, () => chats.tell({kind: 'uploaded', by: call.session.uid, fileId, link}));
        }
        return {[FIELD.fileId]: fileId};
      }),

      sealed(OPERATION.voiceSend, 'file', PATH.voiceSend[thread], call => {
        const {voiceUrl, [FIELD.duration]: duration} = parseRecord(call.fields.msgInfo) ?? {};
        return post(call, isGroup ? call.fields.grid : call.fields.toId, voiceContent(voiceUrl, duration));
      }),
    ];
    // Of a service without an address the messages' own does the work.
    return routes.map(route => ({...route, hosts: [...route.hosts, messageHost]}));
  });

/**
 * Anything but a list counts as empty, and entries that are not records are dropped, so the loops
 * above pass over malformed input without an error.
 */
const recordsIn = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);

/**
 * Turns the request's names for a quote into those that a message carries. The sender's name is
 * not taken from the request but looked up in the accounts; for an unknown sender it is undefined.
 */
const readQuote = (fields: Fields, chats: Chats): Fields => ({
  [FIELD.ownerId]: fields[FIELD.quotedSender],
  [FIELD.displayName]: chats.accounts.get(asString(fields[FIELD.quotedSender]))?.name,
  [FIELD.globalMessageId]: fields[FIELD.quotedMessageId],
  [FIELD.clientMessageId]: fields[FIELD.quotedClientId],
  [FIELD.clientMessageType]: fields[FIELD.quotedType],
  [FIELD.attachment]: fields[FIELD.quoteAttachment],
  ts: fields[FIELD.quotedTime],
  msg: fields[FIELD.quotedText],
  ttl: fields[FIELD.quotedTtl],
});
