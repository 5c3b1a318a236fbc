/*
 * Shows one of two lists below a shared switch: the forms a driver can start from, and the
 * documents made so far. Pressing a row first dispatches the action that prepares the document and
 * then calls the callback that navigates. Pulling down syncs only the resources behind the visible
 * list. Failures on both paths go through attempt and show up in the prompt.
 */
import { forgetDocumentRefusals, setupDocumentForReview, startDocument } from 'app/actions/document'
import { forceSync } from 'app/actions/sync'
import type { Document, DocumentScheme } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { hasUnreadMessages } from 'app/reducers/messages'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { menuButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useMemo, useState } from 'react'
import { DocumentRow, SchemeRow } from './rows'

interface DocumentsProps {
  /**
   * Only its identity counts. A new object, even an empty one, means that another document has
   * been submitted.
   */
  submission?: object
  onShowMenu: () => unknown
  onNew: () => unknown
  onDocument: () => unknown
}

/** Lists the documents that the driver can create, and those created so far. */
export function Documents({ submission, onShowMenu, onNew, onDocument }: DocumentsProps) {
  const dispatch = useAppDispatch()
  const hasUnread = useAppSelector(hasUnreadMessages)
  const schemes = useAppSelector(state => state.documents.documentSchemes)
  const documents = useAppSelector(state => state.documents.documents)
  const isELogging = useAppSelector(state => state.user?.isELogging)
  const [shownList, setShownList] = useState<'schemes' | 'documents'>('schemes')
  const [lastSubmission, setLastSubmission] = useState(submission)
  // Setting state while rendering makes React start this render over before it draws the children,
  // so the old list doesn't flash up. The new object has to be remembered as well, or the
  // condition would stay true and the render would loop. Afterwards the driver can switch back to
  // the other list, because the same object no longer counts as new.
  if (submission !== lastSubmission) {
    setLastSubmission(submission)
    setShownList('documents')
  }
  const [isRefreshing, setRefreshing] = useState(false)
  const { prompt, attempt } = useNotice()
  // Archived forms can't be started any more, but they stay in schemes so that documents made from
  // them can still be opened.
  const offered = useMemo(() => schemes.filter(scheme => !scheme.isArchived), [schemes])

  const refresh = async (resources: string[]) => {
    // Drivers without a backend account have nothing to sync.
    if (isELogging) return
    setRefreshing(true)
    // Counts on attempt to show a failed sync instead of rejecting, since the line after it is
    // what ends the refreshing state.
    await attempt(() => dispatch(forceSync(resources)))
    setRefreshing(false)
  }
  const begin = ({ remoteId }: DocumentScheme) =>
    attempt(async () => {
      // Throws if the form can't be started, for example when it has no node tree or needs a
      // location that is unavailable. The driver then sees the reason and stays on the list, as
      // onNew is not reached.
      await dispatch(startDocument(remoteId!))
      await onNew()
    })
  const open = (document: Document, scheme: DocumentScheme) =>
    attempt(async () => {
      // The document holds only the id of its form, so the form found in the store goes along with
      // it.
      await dispatch(setupDocumentForReview(document, scheme))
      await onDocument()
    })

  const list = {
    refreshing: isRefreshing,
    refreshingText: 'Refreshing...',
    contentContainerStyle: screenStyles.list,
    header: (
      <SegmentedChoice
        title="Documents"
        isTitleHidden
        choices={[
          { value: 'schemes', text: 'CREATE A DOCUMENT' },
          { value: 'documents', text: 'CREATED DOCUMENTS' },
        ]}
        chosen={shownList}
        onChange={setShownList}
      />
    ),
  }
  return (
    <Screen header={{ left: menuButton(onShowMenu, hasUnread), title: 'DOCUMENTS' }}>
      {shownList === 'schemes' ? (
        <RefreshableList
          key="schemes"
          {...list}
          data={offered}
          keyExtractor={scheme => scheme.remoteId!}
          renderItem={({ item }) => <SchemeRow scheme={item} onPress={() => begin(item)} />}
          onRefresh={() => refresh([DOWNLOAD_DOCUMENT_SCHEMES])}
          emptyText={`There are no pre-defined documents available.\n${pullText}`}
        />
      ) : (
        <RefreshableList
          key="documents"
          {...list}
          data={documents}
          keyExtractor={document => String(document.id)}
          renderItem={({ item }) => {
            // Searches all schemes, not just the offered ones, so a document whose form is
            // archived is still found.
            const scheme = schemes.find(({ remoteId }) => remoteId === item.schemeRemoteId)
            // Without a known form there is no handler, and the row is shown but can't be pressed.
            // A document with schemeRemoteId 'gone' ends up like this when no such scheme exists.
            return <DocumentRow document={item} onPress={scheme && (() => open(item, scheme))} />
          }}
          onRefresh={() => {
            // Has to come before the sync. A refused document is otherwise left out of the upload,
            // and pulling down would not send it again.
            dispatch(forgetDocumentRefusals())
            return refresh([DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS])
          }}
          emptyText={`You don't have any documents created in the last 15 days.\n${pullText}`}
          emptyIcon={
            <FontAwesomeIcon name="list" size={40 * scaleFactor} color={Colors.offWhiteColor} />
          }
        />
      )}
      {prompt}
    </Screen>
  )
}

const { DOWNLOAD_DOCUMENT_SCHEMES, DOWNLOAD_DOCUMENTS, UPLOAD_DOCUMENTS } = SyncResources

const pullText = 'Pull down to refresh.'
