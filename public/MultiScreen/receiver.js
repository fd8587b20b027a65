// The page on the second display: it shows each page that it is handed in place of the one before, and runs none.
const frame = document.querySelector('iframe')

addEventListener('message', ({ data, source }) => {
  // Only the facility that opened this page speaks to it.
  if (source !== (opener ?? parent)) return
  const { messageType, messageContent } = JSON.parse(atob(data))
  if (messageType === 'html') frame.contentDocument.body.innerHTML = messageContent
})
